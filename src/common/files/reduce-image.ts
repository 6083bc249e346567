/** Shrinks photos before their upload: a telephone's picture has many times the pixels that a screen shows. */

const LONGEST_SIDE = 1600;
const JPEG_QUALITY = 0.82;

/** A smaller JPEG, or the file itself where that gains nothing or the picture can't be read. Never fails. */
export async function reducirImagen(file: Blob): Promise<Blob> {
  try {
    // Turned upright by the orientation that the camera stored.
    const picture = await createImageBitmap(file, { imageOrientation: 'from-image' });
    try {
      const factor = Math.min(1, LONGEST_SIDE / Math.max(picture.width, picture.height));
      const width = Math.round(picture.width * factor);
      const height = Math.round(picture.height * factor);
      const canvas = new OffscreenCanvas(width, height);
      const context = canvas.getContext('2d');
      if (!context) return file;
      // A JPEG has no transparency: without a background, transparent pixels turn black.
      context.fillStyle = 'white';
      context.fillRect(0, 0, width, height);
      context.imageSmoothingQuality = 'high';
      context.drawImage(picture, 0, 0, width, height);
      const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: JPEG_QUALITY });
      return jpeg.size < file.size ? jpeg : file;
    } finally {
      picture.close();
    }
  } catch {
    return file;
  }
}
