/** The test files of a worker share its process or its page: what one changes of it must not reach the next. */
import { afterAll, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { endFile } from './end-of-file';

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
  setPreviewLabel(null);
  endFile();
});
