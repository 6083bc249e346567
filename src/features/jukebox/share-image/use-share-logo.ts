/** The gym's logo for a canvas. */
import { useEffect, useState } from 'react';
import type { ShareLogo } from './draw-share-image';

/** Fetched, not loaded from its address: the browser refuses to save a canvas that holds another server's picture. */
async function readLogo(address: string, signal: AbortSignal): Promise<ShareLogo | null> {
  const answer = await fetch(address, { signal });
  if (!answer.ok) return null;
  const imagen = new Image();
  imagen.src = URL.createObjectURL(await answer.blob());
  try {
    await imagen.decode();
  } finally {
    URL.revokeObjectURL(imagen.src);
  }
  const { naturalWidth: ancho, naturalHeight: alto } = imagen;
  return ancho > 0 && alto > 0 ? { imagen, ancho, alto } : null;
}

/** Null while there is none, and when it can't be read: the picture does without. */
export function useShareLogo(address: string | null): ShareLogo | null {
  const [logo, setLogo] = useState<ShareLogo | null>(null);
  useEffect(() => {
    const reading = new AbortController();
    const found = address ? readLogo(address, reading.signal).catch(() => null) : Promise.resolve(null);
    // Signed addresses change every few minutes: the earlier picture stays until the next is there.
    void found.then((next) => reading.signal.aborted || setLogo(next));
    return () => reading.abort();
  }, [address]);
  return logo;
}
