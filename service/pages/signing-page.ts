/**
 * The page where members sign documents. It reads its request's token from the URL fragment, which stays out of logs,
 * and also has buttons for the actions that the desk's signing window must block.
 */
import type { ServerResponse } from 'node:http';
import page from './signing-page.html?raw';

export const SIGNING_PATH = '/firma';

export function signingPage(response: ServerResponse): void {
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' }).end(page);
}
