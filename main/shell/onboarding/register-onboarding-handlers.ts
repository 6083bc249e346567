/** Answers the `onboarding` namespace. */
import type { RequestHandlers } from '../handle';
import type { OnboardingStore } from './onboarding-store';

/**
 * Each handler hands back the store's promise, so a rejection, such as that of an unreadable file,
 * becomes a failed answer. The code is the same for all four requests; the fallback text tells
 * them apart.
 */
export function registerOnboardingHandlers(requests: RequestHandlers, store: OnboardingStore): void {
  const code = 'ONBOARDING_ERROR';
  requests.handleSafely('onboarding:get-state', code, 'Failed to get onboarding state', () => store.getState());
  requests.handleSafely('onboarding:update-state', code, 'Failed to update onboarding state', (patch) =>
    store.updateState(patch),
  );
  requests.handleSafely('onboarding:complete', code, 'Failed to complete onboarding', () => store.complete());
  requests.handleSafely('onboarding:reset', code, 'Failed to reset onboarding', () => store.reset());
}
