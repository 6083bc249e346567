// The packages that stay outside the bundles, and that an installation therefore holds beside them. The sync client and
// SQLite load native code and threads by their own path; the HTTP client is left out so that both halves of the program
// share one.
export const packagesBesideTheBuilds = ['@powersync/node', 'better-sqlite3', 'undici'];
