/** The test files of a worker share its process or its page: what one changes of it must not reach the next. */
import { afterAll, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { endFile } from './end-of-file';
import { resetStores } from './resettable-stores';

// Its default of one second has no setting, and fails on a busy computer.
const { waitFor } = vi;
vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: 20_000, ...(typeof options === 'number' ? { timeout: options } : options) });

afterAll(() => {
  vi.waitFor = waitFor;
  vi.useRealTimers();
  // Not only before the next test: its file loads first, and what a module reads while it loads would stay replaced.
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  setPreviewLabel(null);
  resetStores();
  endFile();
});
