/** What the tests of the settings pages share: a server that records their writes, files, and the sync's state. */
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { openTestReplica } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { okResult } from '@main/bridge/envelope';
import type { SyncStatus } from '@main/bridge/types/db.types';

/**
 * Its path has to stay the one that the PUT answer below is listed under, or an upload to this
 * address finds no answer.
 */
export const STORAGE_ADDRESS = 'http://127.0.0.1:4600/storage/file';

type Answers = Parameters<typeof installFakeServer>[0];

export const done = () => ({});

/**
 * A download address carries the key of its file as the query, as in `?new-key`, so a test can
 * tell which file was asked for.
 */
const STORAGE: Answers = {
  'POST /storage/presigned-upload-url': () => ({ uploadUrl: STORAGE_ADDRESS, publicUrl: 'public', r2Key: 'new-key' }),
  'PUT /storage/file': done,
  'POST /storage/presigned-download-url': ({ body }) => ({ url: `${STORAGE_ADDRESS}?${body.r2Key}` }),
};

/** A server that also stores files. The returned function lists the requests so far that change something. */
export function settingsServer(answers: Answers = {}) {
  // The test's answers are spread last and so replace a storage answer of the same name.
  const requests = installFakeServer({ ...STORAGE, ...answers });
  // Filters at each call, so it also sees requests made after the setup. Asking for a download
  // address is a POST that changes nothing and is left out; asking for an upload address still
  // counts.
  return () => requests.filter(({ name }) => !name.startsWith('GET') && !name.endsWith('download-url'));
}

/** An answer that the test gives later. */
export function laterAnswer() {
  // The empty function only gives the variable a value for the type checker. A promise runs its
  // executor at once, so `give` is already the real resolver when it is returned.
  let give: (answer: unknown) => void = () => {};
  const answer = new Promise((resolve) => (give = resolve));
  return { answer: () => answer, give };
}

export async function replicaWithStatus(status: Partial<SyncStatus>, rows?: TestRows) {
  const replica = await openTestReplica(rows);
  // The cast lets a test state only the status fields that it needs.
  replica.adapter.getStatus = async () => okResult(status as SyncStatus);
  return replica;
}

export const button = (name: string) => page.getByRole('button', { name, exact: true });
export const field = (name: string) => page.getByLabelText(name, { exact: true });
export const openTab = (name: string) => page.getByRole('tab', { name }).click();
export const see = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();
export const seeNo = (text: string | RegExp) => expect.element(page.getByText(text)).not.toBeInTheDocument();

export const fileOf = (name: string, type: string, size = 4) => new File([new Uint8Array(size)], name, { type });

/**
 * The event must bubble to reach handlers above the target, and be cancelable for their
 * `preventDefault` to count.
 */
export function drag(event: 'dragover' | 'dragleave' | 'drop', target: Element, file: File, relatedTarget?: Element) {
  const dataTransfer = new DataTransfer();
  dataTransfer.items.add(file);
  target.dispatchEvent(new DragEvent(event, { dataTransfer, relatedTarget, bubbles: true, cancelable: true }));
}
