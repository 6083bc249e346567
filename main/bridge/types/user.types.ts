/** What the window asks of the `user` namespace and what comes back, channel by channel. */

export interface UserRequests {
  'auth:user:authenticate': (email: string, password: string) => unknown;
}
