/** Where the REST API is. */
import { isDesktopApp } from '../desktop-app';

/** The demo gym's, for a page opened outside the desk while developing. */
const DEMO_API = 'http://127.0.0.1:4600/api/v1';

/** The main process writes its own setting into the page, so that both always speak to the same server. */
function installedAddress(): string | undefined {
  const page = typeof document === 'undefined' ? undefined : document;
  return page?.querySelector<HTMLMetaElement>('meta[name="nubo-api"]')?.content;
}

export const readApiAddress = (): string => (installedAddress() || DEMO_API).replace(/\/+$/, '');

/** Whether the program was installed without the settings of a gym. */
export const lacksApiAddress = (): boolean => isDesktopApp() && !installedAddress();
