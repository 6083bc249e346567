/** Telling the REST API's answers from what a network puts in their place. */

/** The gateway before the API refuses what is too large with a page of its own, and would do so again. */
const TOO_LARGE = 413;

/**
 * A page or a redirect, as of a proxy or of the sign-in to a public network, says nothing about what was asked of the API:
 * it may or may not have been done. `text` is the answer's body.
 */
export function isForeignAnswer({ status, redirected, headers }: Response, text: string): boolean {
  if (redirected) return true;
  const isPage = /\bhtml\b/i.test(headers.get('Content-Type') ?? '') || /^\s*</.test(text);
  return isPage && status !== TOO_LARGE;
}
