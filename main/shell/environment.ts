/** Reads the installation's settings file and gives the settings that the main process needs. */
import path from 'node:path';
import process from 'node:process';
import { CannotStart } from '../../platform/port';
import { readSettingsFile } from './files/edited-files';

/** Fills in only variables that the real environment doesn't set. */
export function loadEnvironmentFile(isPackaged: boolean, resourcesPath: string, workingFolder = process.cwd()): void {
  const settings = isPackaged
    ? readSettingsFile(path.join(resourcesPath, '.env'))
    : (readSettingsFile(path.join(workingFolder, '.env.development')) ??
      readSettingsFile(path.join(workingFolder, '.env')));
  for (const [name, value] of Object.entries(settings ?? {})) process.env[name] ??= value;
}

/**
 * Leaves the addresses in the form that every reader expects, without a slash at the end. One that lacks its "https://"
 * would end the start with a stack trace.
 * @param place where the user corrects it
 */
export function prepareServerAddresses(env: NodeJS.ProcessEnv, place: string): void {
  for (const name of ['VITE_API_URL', 'VITE_POWERSYNC_URL']) {
    const address = env[name];
    if (!address) continue;
    if (!/^https?:$/.test(URL.parse(address)?.protocol ?? ''))
      throw new CannotStart(`${name} debe empezar con https://, y dice "${address}". Corrígela en ${place}.`);
    env[name] = address.replace(/\/+$/, '');
  }
}

/** Test mode: several instances at once, no update schedule, no background services. */
export const isTestMode = () => process.env.KORVANE_E2E === '1';

/** The bench needs test mode to reach the window, and measures the services all the same. */
export const runsBackgroundServices = () => !isTestMode() || process.env.KORVANE_SERVICES_E2E === '1';
