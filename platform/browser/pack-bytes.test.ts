/*
 * Sends answers through packing, JSON and unpacking, and expects them to come back equal.
 */
import { expect, it } from 'vitest';
import { unpackBytes } from '../page/unpack-bytes';
import { packBytes } from './pack-bytes';

it('brings bytes to the page and leaves every other answer alone', () => {
  const overTheWire = (answer: unknown) => unpackBytes(JSON.parse(JSON.stringify(packBytes(answer))));
  // A view into a larger buffer, as what Node reads usually is.
  const bytes = Uint8Array.from({ length: 300 }, (_, at) => at).subarray(20);
  // The view holds 280 bytes and begins at value 20, so packing its whole buffer without the
  // offset would bring back 300 bytes and fail.
  expect(overTheWire({ success: true, data: { bytes, mimeType: 'image/png' } })).toEqual({
    success: true,
    data: { bytes: Uint8Array.from(bytes), mimeType: 'image/png' },
  });
  for (const other of [null, 'texto', { success: true, data: null }, { success: true, data: [{ id: 1 }] }])
    expect(overTheWire(other)).toEqual(other);
});
