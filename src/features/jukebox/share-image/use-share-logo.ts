/** The gym's logo for a canvas. */
import { useQuery } from '@tanstack/react-query';
import { getPresignedDownloadUrl } from '@/common/files/presigned-image';
import type { ShareLogo } from './draw-share-image';

/** Fetched, not loaded from its address: the browser refuses to save a canvas that holds another server's picture. */
async function readLogo(key: string, signal: AbortSignal): Promise<ShareLogo | null> {
  const address = await getPresignedDownloadUrl(key);
  const answer = address && (await fetch(address, { signal }));
  if (!answer || !answer.ok) throw new Error('No se pudo leer el logo');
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
export function useShareLogo(key: string | null | undefined): ShareLogo | null {
  const { data } = useQuery({
    queryKey: ['share-logo', key],
    queryFn: ({ signal }) => readLogo(key!, signal),
    enabled: Boolean(key),
    staleTime: Infinity,
    gcTime: 0,
  });
  return data ?? null;
}
