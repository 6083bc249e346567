/*
 * Follows a logo from its address to the bytes for the printer, one stage at a time. Small
 * generated pictures check decoding, scaling and the turn to black dots; full-width bitmaps check
 * how raster commands are split. Download tests replace the network and the converter with a
 * LogoSource that records the addresses asked, so no request leaves the machine. The last tests
 * run real worker threads, whose code is passed as a data URL, to check caching and the time
 * limit.
 */
import jpeg from 'jpeg-js';
import { GifWriter } from 'omggif';
import { PNG } from 'pngjs';
import { expect, test, vi } from 'vitest';
import { decodeImage, toMonochromeBitmap, type RgbaImage } from './logo-image';
import { bitmapToRasterCommand, convertInThread, imageUrlToESCPOSBitmap, type LogoSource } from './ticket-logo';

type Rgba = [red: number, green: number, blue: number, alpha: number];
const BLACK: Rgba = [0, 0, 0, 255];
const WHITE: Rgba = [255, 255, 255, 255];

/**
 * Pixels lie row by row, four bytes each. At width 10, index 23 is x = 3, y = 2 and starts at byte
 * 92.
 */
function picture(width: number, height: number, pixelAt: (x: number, y: number) => Rgba): RgbaImage {
  const data = new Uint8Array(width * height * 4);
  for (let at = 0; at < width * height; at++) data.set(pixelAt(at % width, Math.floor(at / width)), at * 4);
  return { width, height, data };
}

test('black, white, clear and coloured pixels become dots, leftmost first', () => {
  const row: Rgba[] = [
    BLACK,
    WHITE,
    [0, 0, 0, 127],
    [255, 0, 0, 255],
    [0, 255, 0, 255],
    BLACK,
    WHITE,
    WHITE,
    WHITE,
    BLACK,
  ];
  // Ten pixels need two bytes, so the width grows to 16 with white dots. Alpha 127 already counts
  // as clear; red is dark enough for a dot, green isn't.
  expect(toMonochromeBitmap(picture(10, 1, (x) => row[x]!))).toEqual({
    width: 16,
    height: 1,
    data: Uint8Array.of(0b10010100, 0b01000000),
  });
});

test.each([
  [1000, 500, 384, 192],
  [300, 600, 128, 250],
  [100, 100, 104, 100],
])('%i × %i pixels become %i × %i dots', (width, height, dots, rows) => {
  // The limits are 384 dots across and 250 down, and small pictures aren't enlarged. 300 x 600
  // shrinks to 125 x 250, and 125 is then filled up to 128, the next whole byte.
  expect(toMonochromeBitmap(picture(width, height, () => BLACK))).toMatchObject({ width: dots, height: rows });
});

test('a shrunk picture keeps its shapes, and one too thin to show is none', () => {
  // Four pixels become one dot, so 768 black ones fill 192 dots, or 24 bytes. The other half is
  // black too but fully clear, and must stay white.
  const halves = toMonochromeBitmap(picture(1536, 40, (x) => (x < 768 ? BLACK : [0, 0, 0, 0])))!;
  expect(Buffer.from(halves.data.subarray(0, 48)).toString('hex')).toBe('ff'.repeat(24) + '00'.repeat(24));
  // Scaled to 384 dots across, 4 rows shrink to 0.77 of a row, less than one.
  expect(toMonochromeBitmap(picture(2000, 4, () => BLACK))).toBeNull();
});

test('reads PNG, JPEG and GIF', () => {
  // The edge at x = 8 lies between two JPEG blocks of 8 x 8, so lossy compression can't blur it.
  // Each row then gives one full and one empty byte.
  const image = picture(16, 8, (x) => (x < 8 ? BLACK : WHITE));
  const png = new PNG({ width: 16, height: 8 });
  png.data.set(image.data);
  const gif = Buffer.alloc(500);
  const writer = new GifWriter(gif, 16, 8, { palette: [0x000000, 0xffffff] });
  writer.addFrame(
    0,
    0,
    16,
    8,
    Array.from({ length: 128 }, (_, at) => (at % 16 < 8 ? 0 : 1)),
  );
  const files = [PNG.sync.write(png), jpeg.encode(image, 90).data, gif.subarray(0, writer.end())];
  for (const file of files) {
    expect(toMonochromeBitmap(decodeImage(file))!.data).toEqual(
      Uint8Array.from({ length: 16 }, (_, at) => (at % 2 ? 0 : 0xff)),
    );
  }
  expect(() => decodeImage(Buffer.from('<svg></svg>'))).toThrow('not a PNG');
});

test('a full-width image goes to the printer in strips of 21 rows', () => {
  // A row takes 48 bytes, and 21 rows make 1008, the most whole rows within 1024. The 22nd starts
  // a new command at byte 8 + 1008 = 1016, and 250 rows need 12 commands with 8 header bytes each.
  const command = (rows: number) =>
    Buffer.from(bitmapToRasterCommand({ width: 384, height: rows, data: new Uint8Array(48 * rows).fill(0xff) }));
  expect(command(21).subarray(0, 8).toString('hex')).toBe('1d76300030001500');
  expect(command(21)).toHaveLength(8 + 1008);
  expect(command(22).subarray(1016, 1024).toString('hex')).toBe('1d76300030000100');
  expect(command(250)).toHaveLength(12_000 + 96);
});

const bitmap = { width: 8, height: 1, data: Uint8Array.of(1) };

/** Answers each address with what `answers` holds for it and tells which ones were asked. */
function logoSource(answers: Record<string, () => Response>): LogoSource & { asked: string[] } {
  const asked: string[] = [];
  return {
    asked,
    hostSuffixes: ['.storage.example', 'nodot.example'],
    // Only the exact bytes `logo` give the bitmap, so getting it back proves that the downloaded
    // body reached the converter.
    convert: async (file) => (Buffer.from(file).toString() === 'logo' ? bitmap : null),
    fetch: async (address) => {
      // Noted before the answer: an address without one throws, and imageUrlToESCPOSBitmap turns
      // that into null as well. Only this list tells a refused address from a failed request.
      asked.push(address);
      return answers[address]!();
    },
  };
}

const LOGO = 'https://gym.storage.example/logo.png?signature=secret';
/**
 * Returns a function, so that each request gets a fresh Response.
 */
const movedTo = (location: string) => () => new Response(null, { status: 302, headers: { location } });

test('a logo comes from the storage, also after a redirect within it', async () => {
  const source = logoSource({
    [LOGO]: movedTo('https://b.storage.example/x'),
    'https://b.storage.example/x': () => new Response('logo'),
  });
  expect(await imageUrlToESCPOSBitmap(LOGO, source)).toBe(bitmap);
});

// In turn: no https, the allowed ending in the middle of the host, a suffix listed without its
// leading dot, which matches nothing, and an address that can't be parsed.
test.each([
  ['http://gym.storage.example/logo.png?signature=secret'],
  ['https://storage.example.evil.test/logo.png?signature=secret'],
  ['https://mynodot.example/logo.png?signature=secret'],
  ['logo.png?signature=secret'],
])('%s is never asked, and its query never logged', async (address) => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const source = logoSource({});
  expect(await imageUrlToESCPOSBitmap(address, source)).toBeNull();
  expect(source.asked).toEqual([]);
  expect(warn.mock.calls.flat().join()).toMatch(/rechazada \(host no permitido\): \S*logo\.png$/);
});

test.each<[string, () => Response]>([
  ['a redirect to another host', movedTo('https://evil.test/logo.png?signature=secret')],
  ['a refusal', () => new Response('no', { status: 403 })],
  ['endless redirects', movedTo(LOGO)],
  ['a file without end', () => new Response(new Blob(Array(10).fill(Buffer.alloc(1024 * 1024))))],
  [
    'a dead network',
    () => {
      throw new TypeError('fetch failed');
    },
  ],
])('%s leaves the ticket without a logo', async (_case, answer) => {
  // Refusals and bad statuses go to `warn`, thrown errors to `error`; both are gathered because
  // the cases end in either.
  const logged = [vi.spyOn(console, 'warn'), vi.spyOn(console, 'error')].map((log) => log.mockImplementation(() => {}));
  const source = logoSource({ [LOGO]: answer });
  expect(await imageUrlToESCPOSBitmap(LOGO, source)).toBeNull();
  // A set, because endless redirects ask the same address repeatedly. It also shows that the
  // foreign redirect target was not requested.
  expect(new Set(source.asked)).toEqual(new Set([LOGO]));
  const lines = logged.flatMap((log) => log.mock.calls.flat()).join();
  expect(lines).not.toBe('');
  expect(lines).not.toContain('secret');
});

/**
 * The thread sends its input back as the bitmap's data; `answers` decides when.
 */
const threadThat = (answers: string) =>
  new URL(
    `data:text/javascript,${encodeURIComponent(`
      import { parentPort, workerData } from 'node:worker_threads';
      const answer = () => parentPort.postMessage({ width: 8, height: 1, data: workerData });
      ${answers}`)}`,
  );

test('the same logo is converted once', async () => {
  const convert = convertInThread(threadThat('answer();'));
  const first = await convert(Buffer.from('one'));
  expect(first!.data).toEqual(new Uint8Array(Buffer.from('one')));
  // Equal bytes in a new Buffer return the very same object, so the comparison goes by content.
  // Only the latest logo is kept.
  expect(await convert(Buffer.from('one'))).toBe(first);
  expect(await convert(Buffer.from('two'))).not.toBe(first);
});

test('a ticket that prints without its slow logo leaves it to the next ones', async () => {
  const convert = convertInThread(threadThat('setTimeout(answer, 100);'), 50);
  await expect(convert(Buffer.from('photo'))).rejects.toThrow('still being converted');
  // Each call waits 50 ms, but the thread needs at least 100. A retry can succeed only because it
  // joins the conversion already running instead of starting another.
  await vi.waitFor(async () => expect(await convert(Buffer.from('photo'))).toMatchObject({ width: 8 }));
});
