/** Makes the small square picture that stands for a member everywhere. */

const MAX_BYTES = 1024 * 1024;
const LONGEST_SIDE = 800;
const QUALITIES = [0.82, 0.74, 0.66, 0.6];

/** Null when the source has no picture or none of the qualities is small enough. */
export async function fotoCuadradaJpeg(
  source: CanvasImageSource,
  width: number,
  height: number,
  makeCanvas = (side: number) => new OffscreenCanvas(side, side),
): Promise<Blob | null> {
  const side = Math.min(width, height);
  if (!(side > 0)) return null;
  const size = Math.min(LONGEST_SIDE, side);
  const canvas = makeCanvas(size);
  const context = canvas.getContext('2d');
  if (!context) return null;
  // A JPEG has no transparency: without a ground, what was clear turns black.
  context.fillStyle = 'white';
  context.fillRect(0, 0, size, size);
  context.drawImage(source, (width - side) / 2, (height - side) / 2, side, side, 0, 0, size, size);
  for (const quality of QUALITIES) {
    const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality }).catch(() => null);
    if (jpeg?.type === 'image/jpeg' && jpeg.size <= MAX_BYTES) return jpeg;
  }
  return null;
}

export async function fotoDeArchivo(file: Blob): Promise<Blob | null> {
  // Turned upright by the orientation that the camera stored.
  const picture = await createImageBitmap(file, { imageOrientation: 'from-image' }).catch(() => null);
  if (!picture) return null;
  try {
    return await fotoCuadradaJpeg(picture, picture.width, picture.height);
  } finally {
    picture.close();
  }
}
