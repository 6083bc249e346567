/** The built desk for a test: it opens on a folder of its own and closes with the test. */
import { onTestFinished } from 'vitest';
import { openDesk, type Desk, type DeskOptions } from '../scripts/open-desk.mjs';

export async function startDesk(options?: DeskOptions): Promise<Desk> {
  const desk = await openDesk(options);
  onTestFinished(desk.close);
  return desk;
}
