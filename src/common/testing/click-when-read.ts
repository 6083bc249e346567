/**
 * The program ignores a click in a notice or dialog that has only just come up. With this style a test's click waits until
 * it counts, as a person reads first.
 */
export const CLICK_WHEN_READ =
  '[data-base-ui-portal]:has([data-unread]) :is(button, a, input) { pointer-events: none !important }';
