# What the family says of itself, and the maker's addresses. An empty address switches off what would use it.

set (FAMILY_MAKER        "Corvane")
set (FAMILY_MAKER_CODE   "VNQZ")
set (FAMILY_COLLECTION   "Larkspan")
set (FAMILY_VERSION      ${PROJECT_VERSION})
set (FAMILY_COPYRIGHT    "Copyright 2026 Corvane")

set (UPDATE_SERVICE_URL "" CACHE STRING "Base address of the service that knows the newest versions, e.g. https://host; empty: no update check")
set (PRODUCT_PAGE_URL   "" CACHE STRING "https address of the page where newer versions are downloaded")
set (CONTENT_SERVICE_URL "" CACHE STRING "Base address of the service that lists an account's content downloads; empty: no downloads")
set (CONTENT_PROBE_SITES "" CACHE STRING "Addresses, divided by blanks, of which one answers whenever the machine is online; empty: it counts as online")
set (MAKER_PAGE_URL     "" CACHE STRING "https address of the maker's home page, shown in the about box")
set (USER_FORUM_URL     "" CACHE STRING "https address of the users' forum, shown in the about box")
set (CREDITS_TEXT       "" CACHE STRING "Credits shown in the about box")
