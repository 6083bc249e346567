/** Serves the built interface from disk to the window. */
import { readFile } from 'node:fs/promises';
import path from 'node:path';
import type { AppWindowOptions } from '../port';

const CONTENT_TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

export interface ServedFile {
  status: number;
  type: string;
  body: Buffer;
}

/** The file an address of the interface stands for, or null when it would lie outside the folder. */
export function fileOfAddress(folder: string, address: string): string | null {
  let name: string;
  try {
    name = decodeURIComponent(new URL(address).pathname);
  } catch {
    return null;
  }
  if (name.includes('\0')) return null;
  const file = path.join(folder, name.endsWith('/') ? `${name}index.html` : name);
  const inside = path.relative(folder, file);
  return inside.split(path.sep)[0] === '..' || path.isAbsolute(inside) ? null : file;
}

const escapeAttribute = (text: string) => text.replaceAll('&', '&amp;').replaceAll('"', '&quot;');

/** Writes `<meta name=… content=…>` for each constant at the start of the page's head. */
export function withPageConstants(html: string, constants: Readonly<Record<string, string>>): string {
  const tags = Object.entries(constants).map(
    ([name, content]) => `<meta name="${escapeAttribute(name)}" content="${escapeAttribute(content)}" />`,
  );
  return html.replace(/<head[^>]*>/i, (head) => head + tags.join(''));
}

export async function serveInterfaceFile(
  folder: string,
  address: string,
  { icon, pageConstants = {} }: Pick<AppWindowOptions, 'icon' | 'pageConstants'>,
): Promise<ServedFile> {
  // The browser asks for this one when the page names no icon.
  const file = icon && new URL(address).pathname === '/favicon.ico' ? icon : fileOfAddress(folder, address);
  const content = file && (await readFile(file).catch(() => null));
  if (!file || !content) return { status: 404, type: 'text/plain', body: Buffer.from('404') };
  const type = CONTENT_TYPES[path.extname(file).toLowerCase()] ?? 'application/octet-stream';
  return {
    status: 200,
    type,
    body: type.startsWith('text/html')
      ? Buffer.from(withPageConstants(content.toString('utf8'), pageConstants))
      : content,
  };
}
