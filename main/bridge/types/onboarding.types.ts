/** What the window asks of the `onboarding` namespace and what comes back, channel by channel. */

export interface OnboardingRequests {
  'onboarding:get-state': () => unknown;
  'onboarding:update-state': (updates: unknown) => unknown;
  'onboarding:complete': () => unknown;
  'onboarding:reset': () => unknown;
}
