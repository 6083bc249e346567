/** What the supervisor knows about each terminal. In the `accessControl` namespace. */

export interface TerminalStatusRequests {
  'db:access-control:get-terminal-status': () => unknown;
  'db:access-control:refresh-terminal-status': (params?: unknown) => unknown;
  'db:access-control:record-terminal-topology': (params: unknown) => unknown;
  'db:access-control:get-terminal-topology': () => unknown;
}

export interface TerminalStatusEvents {
  'access-control:terminal-status': { presence: unknown; at: string; removed?: true };
}
