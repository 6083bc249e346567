/** Pictures of the demo's products: drawn here, small, in the colours of their category. Some products have none. */
import { crc32, deflateSync } from 'node:zlib';
import { products } from '@main/powersync/tables/products.tables';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import type { DemoBuilder } from './builder';

/**
 * Boxes must lie within these 96 by 96 pixels, because drawPicture does not clip them: column 96
 * would land in the next line of pixels.
 */
const SIZE = 96;

/** A rounded box: left, top, width, height and radius in pixels. `body` is the product's own colour. */
type Box = readonly [x: number, y: number, width: number, height: number, radius: number, colour: string];

const PAPER = '#f8fafc';
const DARK = '#334155';

/**
 * Keyed by the category's name as the price list spells it. Boxes are painted in order, so the
 * paper label of a drink must come after the body it covers. The order of the keys matters as
 * well: a key's position goes into the storage key of the picture.
 */
const SHAPES: Record<string, readonly Box[]> = {
  Bebidas: [
    [41, 10, 14, 10, 3, DARK],
    [42, 18, 12, 14, 4, 'body'],
    [34, 28, 28, 58, 9, 'body'],
    [34, 46, 28, 20, 0, PAPER],
  ],
  Proteínas: [
    [25, 14, 46, 14, 4, DARK],
    [22, 26, 52, 58, 8, 'body'],
    [22, 42, 52, 24, 0, PAPER],
    [30, 50, 36, 8, 3, 'body'],
  ],
  Botanas: [
    [10, 34, 76, 28, 4, 'body'],
    [24, 34, 48, 28, 0, PAPER],
    [32, 43, 32, 10, 5, 'body'],
  ],
  Café: [
    [60, 36, 22, 26, 11, DARK],
    [64, 41, 12, 16, 7, PAPER],
    [20, 28, 46, 48, 10, 'body'],
    [16, 78, 56, 5, 2, DARK],
  ],
  Accesorios: [
    [16, 43, 64, 10, 3, DARK],
    [18, 28, 13, 40, 4, 'body'],
    [65, 28, 13, 40, 4, 'body'],
    [10, 36, 9, 24, 3, 'body'],
    [77, 36, 9, 24, 3, 'body'],
  ],
  Ropa: [
    [10, 22, 76, 20, 7, 'body'],
    [27, 20, 42, 62, 5, 'body'],
    [39, 14, 18, 14, 8, PAPER],
  ],
};
// Same boxes, but a position of its own among the keys, so its pictures are stored apart from
// those of Proteínas.
SHAPES.Suplementos = SHAPES.Proteínas!;

/** Of the variants of one product, so that they can be told apart. */
const VARIANT_COLOURS = ['#b45309', '#be123c', '#0369a1', '#4d7c0f', '#7e22ce', '#0f766e', '#c2410c', '#475569'];

/**
 * For example, '#0284c7' gives [2, 132, 199].
 */
const rgbOf = (colour: string) => [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));

/** How much of the pixel the box covers, from 0 to 1. */
function coverage([left, top, width, height, radius]: Box, x: number, y: number): number {
  // Measures from the pixel's centre to the rounded edge, negative inside. In the first box of
  // Bebidas (left 41, top 10, radius 3) the corner pixel has dx and dy of 2.5, a distance of 0.54
  // and so no coverage. Its right neighbour has dx 1.5, a distance of -0.08 and a coverage of
  // 0.58, which smooths the corner.
  const dx = Math.abs(x + 0.5 - left - width / 2) - width / 2 + radius;
  const dy = Math.abs(y + 0.5 - top - height / 2) - height / 2 + radius;
  const distance = Math.hypot(Math.max(dx, 0), Math.max(dy, 0)) + Math.min(Math.max(dx, dy), 0) - radius;
  return Math.min(Math.max(0.5 - distance, 0), 1);
}

function chunk(type: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type, 'latin1'), content]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  // In a PNG chunk the length counts the content alone, while the checksum covers the type as
  // well.
  length.writeUInt32BE(content.length);
  check.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, check]);
}

function drawPicture(boxes: readonly Box[], body: string): Buffer {
  // Each line begins with its filter, 0 for none.
  const lineBytes = 1 + SIZE * 3;
  // The fill is the light grey ground behind the boxes. A line takes 289 bytes: the filter and
  // three for each of 96 pixels.
  const pixels = Buffer.alloc(SIZE * lineBytes, 0xe8);
  for (let y = 0; y < SIZE; y++) pixels[y * lineBytes] = 0;
  for (const box of boxes) {
    const [left, top, width, height, , colour] = box;
    const rgb = rgbOf(colour === 'body' ? body : colour);
    for (let y = top; y < top + height; y++)
      for (let x = left; x < left + width; x++) {
        const share = coverage(box, x, y);
        const at = y * lineBytes + 1 + x * 3;
        rgb.forEach((value, channel) => {
          const under = pixels[at + channel]!;
          // Mixes with what earlier boxes left there: a share of 0.5 ends halfway between both
          // colours.
          pixels[at + channel] = Math.round(under + (value - under) * share);
        });
      }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIZE, 0);
  header.writeUInt32BE(SIZE, 4);
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8);
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/** Products that look the same share a picture. */
export function addProductPictures(demo: DemoBuilder): void {
  const storage = new ObjectStorage(demo.store, new Clock());
  const drawn = new Set<string>();
  const rows = demo.store.all<{ id: string; category: string; color: string; position: number | null }>(
    `SELECT p.id, c.name AS category, c.color, p.variant_position AS position
     FROM products p JOIN product_categories c ON c.id = p.category_id WHERE p.gym_id = ? ORDER BY p.sku`,
    demo.gymId,
  );
  // The order by sku keeps the choice stable. Products at positions 5, 11, 17 and so on go without
  // a picture, and the count includes those whose category has no shape.
  rows.forEach(({ id, category, color, position }, at) => {
    const boxes = SHAPES[category];
    if (!boxes || at % 6 === 5) return;
    // The colours repeat after eight variants, so position 8 looks like position 0.
    const body = position === null ? color : VARIANT_COLOURS[position % VARIANT_COLOURS.length]!;
    const key = `product-images/demo-${Object.keys(SHAPES).indexOf(category)}-${body.slice(1)}.png`;
    if (!drawn.has(key)) storage.put(demo.gymId, key, 'image/png', drawPicture(boxes, body));
    drawn.add(key);
    demo.store.update(products, id, { image_url: key });
  });
}
