/** The script that runs in the window before the page and gives it its only way to the main process. */
import { createPageTransport } from '../../platform/page/create-page-transport';
import { exposeBridge } from './expose-bridge';

exposeBridge(window, createPageTransport());
