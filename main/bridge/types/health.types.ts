/** What the window asks of the `health` namespace and what comes back, channel by channel. */

export interface HealthRequests {
  'health:get-snapshot': () => unknown;
}
