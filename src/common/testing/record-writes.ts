/** A fake server that also stores files, for a test that asks only what the screen changed. */
import { installFakeServer } from './fake-server';

export const STORAGE_ADDRESS = 'http://127.0.0.1:4600/storage/file';

export const done = () => ({});

/** An answer that the test gives later. */
export function laterAnswer() {
  let give: (answer: unknown) => void = () => {};
  const answer = new Promise((resolve) => (give = resolve));
  return { answer: () => answer, give };
}

/** The returned function lists the requests so far, without the reads. */
export function recordWrites(answers: Parameters<typeof installFakeServer>[0] = {}) {
  const requests = installFakeServer({
    'POST /storage/presigned-upload-url': () => ({ uploadUrl: STORAGE_ADDRESS, publicUrl: 'public', r2Key: 'new-key' }),
    'PUT /storage/file': done,
    'POST /storage/presigned-download-url': ({ body }) => ({ url: `${STORAGE_ADDRESS}?${body.r2Key}` }),
    ...answers,
  });
  return () => requests.filter(({ name }) => !name.startsWith('GET') && !name.endsWith('download-url'));
}
