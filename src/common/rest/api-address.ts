/** Where the REST API is. */

/** The demo gym's, for a page opened outside the desk while developing. */
const DEMO_API = 'http://127.0.0.1:4600/api/v1';

/** The main process writes its own setting into the page, so that both always speak to the same server. */
export function readApiAddress(): string {
  const page = typeof document === 'undefined' ? undefined : document;
  const address = page?.querySelector<HTMLMetaElement>('meta[name="nubo-api"]')?.content;
  return (address || DEMO_API).replace(/\/+$/, '');
}
