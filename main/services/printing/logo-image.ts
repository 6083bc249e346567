/** Turns an image file into the black dots that a receipt printer can print. Heavy on big photos: runs in a thread of its own. */
import jpeg from 'jpeg-js';
import { GifReader } from 'omggif';
import { PNG } from 'pngjs';

const LOGO_MAX_WIDTH_DOTS = 384;
const LOGO_MAX_HEIGHT_DOTS = 250;
/** A small file can unfold into any size; past this it is no logo. */
const MAX_MEGAPIXELS = 50;

/** Pixels row by row, four bytes each: red, green, blue, alpha. */
export interface RgbaImage {
  width: number;
  height: number;
  data: Uint8Array;
}

/** Rows from the top, `width / 8` bytes each; the highest bit is the leftmost dot, a set bit prints black. */
export interface MonochromeBitmap {
  /** Always a multiple of 8. */
  width: number;
  height: number;
  data: Uint8Array;
}

function requireReasonableSize(width: number, height: number): void {
  if (width * height > MAX_MEGAPIXELS * 1e6) throw new Error(`image too large: ${width} × ${height}`);
}

/** PNG, JPEG or GIF (its first picture), told apart by their first bytes. */
export function decodeImage(file: Uint8Array): RgbaImage {
  const bytes = Buffer.from(file.buffer, file.byteOffset, file.byteLength);
  if (bytes.readUInt32BE(0) === 0x89504e47) {
    requireReasonableSize(bytes.readUInt32BE(16), bytes.readUInt32BE(20));
    return PNG.sync.read(bytes);
  }
  if (bytes.readUInt16BE(0) === 0xffd8) {
    return jpeg.decode(bytes, { useTArray: true, maxResolutionInMP: MAX_MEGAPIXELS, maxMemoryUsageInMB: 1024 });
  }
  if (bytes.toString('latin1', 0, 4) === 'GIF8') {
    const reader = new GifReader(bytes);
    const { width, height } = reader;
    requireReasonableSize(width, height);
    const data = new Uint8Array(width * height * 4);
    reader.decodeAndBlitFrameRGBA(0, data);
    return { width, height, data };
  }
  throw new Error('not a PNG, JPEG or GIF image');
}

/** Shrinks by averaging, so that thin strokes fade evenly in place of breaking up. Clear pixels lend no colour. */
function shrinkImage(image: RgbaImage, width: number, height: number): RgbaImage {
  const data = new Uint8Array(width * height * 4);
  const edge = (position: number, size: number, from: number) => Math.floor((position * from) / size);
  for (let y = 0; y < height; y++) {
    const [top, bottom] = [edge(y, height, image.height), edge(y + 1, height, image.height)];
    for (let x = 0; x < width; x++) {
      const [left, right] = [edge(x, width, image.width), edge(x + 1, width, image.width)];
      let [red, green, blue, alpha] = [0, 0, 0, 0];
      for (let row = top; row < bottom; row++) {
        for (let at = (row * image.width + left) * 4; at < (row * image.width + right) * 4; at += 4) {
          const weight = image.data[at + 3]!;
          red += image.data[at]! * weight;
          green += image.data[at + 1]! * weight;
          blue += image.data[at + 2]! * weight;
          alpha += weight;
        }
      }
      const shown = alpha || 1;
      data.set(
        [red / shown, green / shown, blue / shown, alpha / ((bottom - top) * (right - left))],
        (y * width + x) * 4,
      );
    }
  }
  return { width, height, data };
}

function fitOnPaper({ width, height }: RgbaImage): { width: number; height: number } {
  if (width > LOGO_MAX_WIDTH_DOTS) {
    height = Math.floor((height * LOGO_MAX_WIDTH_DOTS) / width);
    width = LOGO_MAX_WIDTH_DOTS;
  }
  if (height > LOGO_MAX_HEIGHT_DOTS) {
    width = Math.floor((width * LOGO_MAX_HEIGHT_DOTS) / height);
    height = LOGO_MAX_HEIGHT_DOTS;
  }
  return { width, height };
}

/** Null for an image so thin that nothing of it is left at the paper's size. */
export function toMonochromeBitmap(original: RgbaImage): MonochromeBitmap | null {
  const { width, height } = fitOnPaper(original);
  if (!width || !height) return null;
  const image =
    width === original.width && height === original.height ? original : shrinkImage(original, width, height);
  const rowBytes = Math.ceil(width / 8);
  const data = new Uint8Array(rowBytes * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const [red = 0, green = 0, blue = 0, alpha = 0] = image.data.subarray((y * width + x) * 4);
      const isBlack = alpha >= 128 && Math.round(0.299 * red + 0.587 * green + 0.114 * blue) < 128;
      if (isBlack) data[y * rowBytes + (x >> 3)]! |= 0x80 >> (x & 7);
    }
  }
  return { width: rowBytes * 8, height, data };
}
