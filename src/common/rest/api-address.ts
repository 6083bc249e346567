/** Where the REST API is. */
import { isDesktopApp } from '../desktop-app';

/** The demo gym's, for a page opened outside the desk while developing. */
const DEMO_API = 'http://127.0.0.1:4600/api/v1';

/** The main process writes its own settings into the page, so that both always speak to the same server. */
function installedSetting(name: 'nubo-api' | 'nubo-lacks-sync'): string | undefined {
  const page = typeof document === 'undefined' ? undefined : document;
  return page?.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content;
}

export const readApiAddress = (): string => installedSetting('nubo-api') || DEMO_API;

/** Whether the program was installed without the addresses of a gym's server, or with only one of the two. */
export const lacksServerAddress = (): boolean =>
  isDesktopApp() && (!installedSetting('nubo-api') || installedSetting('nubo-lacks-sync') !== undefined);
