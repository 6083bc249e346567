/** Checks the requests and the reports that one transaction causes. */
import { expect } from 'vitest';
import { upload, type Change, type Setting } from './record-uploads';

export interface UploadCase extends Setting {
  changes: Change[];
  /** Route and body of each request. */
  sends: [route: string, body?: unknown][];
  reports?: string[];
}

export async function expectUpload({ changes, sends, reports = [], ...setting }: UploadCase): Promise<void> {
  const { requests, drops, isCompleted } = await upload(changes, setting);
  expect(requests.map(({ route, body }) => (body ? [route, body] : [route]))).toEqual(sends);
  expect(drops.map(({ errorMessage }) => errorMessage)).toEqual(reports);
  expect(isCompleted).toBe(true);
  // Two changes under one key would be one to the server, or a refusal.
  const keys = new Set(requests.map(({ key }) => key));
  expect(keys.size).toBe(setting.answers ? requests.length - 1 : requests.length);
}
