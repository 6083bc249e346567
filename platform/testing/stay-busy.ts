import { existsSync } from 'node:fs';

/** Hears nothing until the file is there and every ordinary timer of that length is due. */
export function stayBusyUntil(file: string, ms: number): void {
  const end = Date.now() + ms + 100;
  while (Date.now() < end || !existsSync(file));
}
