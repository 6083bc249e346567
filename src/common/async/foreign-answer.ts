/** Telling the REST API's answers from what a network puts in their place. */

/** The gateway before the API refuses what is too large with a page of its own, and would do so again. */
const TOO_LARGE = 413;

export function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/**
 * A page, a redirect or a refusal in plain text, as of a proxy or of the sign-in to a public network, says nothing about
 * what was asked of the API: it may or may not have been done. `text` is the answer's body.
 */
export function isForeignAnswer({ status, redirected, headers }: Response, text: string): boolean {
  if (redirected) return true;
  if (status === TOO_LARGE) return false;
  // The API gives the reason of each refusal in JSON.
  if (status >= 400 && status < 500 && !isJson(text)) return true;
  return /\bhtml\b/i.test(headers.get('Content-Type') ?? '') || /^\s*</.test(text);
}
