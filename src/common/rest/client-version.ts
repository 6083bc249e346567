/** How the window names its version to the server, which treats the calls of old versions apart. */
import { version } from '../../../package.json';

export const APP_VERSION = version;

export const clientVersionHeader = { 'X-Client-Version': version };
