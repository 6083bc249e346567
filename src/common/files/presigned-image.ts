/** Shows a stored image: its address is signed by the server and good for a while only. */
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { restCall } from '../server/rest-calls';
import { createApiClient } from '../session/session';

const RENEW_AFTER_MS = 10 * 60_000;
const RETRY_AFTER_MS = 20_000;

const storage = createApiClient('/storage');

/** Null when there is no key, or the server doesn't sign it. */
export async function getPresignedDownloadUrl(key: string | null | undefined): Promise<string | null> {
  if (!key) return null;
  const answer = await restCall<{ url?: string } | null>(
    storage,
    'post',
    '/presigned-download-url',
    { r2Key: key },
    'Failed to obtain presigned download URL',
  );
  return (answer.success && answer.data?.url) || null;
}

/** The picture itself, loaded: as long as it is held, the page shows it again without asking the network. */
async function loadImage(key: string | null | undefined): Promise<HTMLImageElement> {
  const url = await getPresignedDownloadUrl(key);
  if (!url) throw new Error('No se pudo firmar la URL de la imagen');
  const image = new Image();
  image.src = url;
  await image.decode();
  return image;
}

/** Null also until the picture is loaded, and while it can't be, so that no screen shows a broken one. */
export const usePresignedImageUrl = (key: string | null | undefined): string | null => usePresignedImage(key).url;

/** For screens that tell an image that can't be shown from none. */
export function usePresignedImage(key: string | null | undefined): { url: string | null; hasFailed: boolean } {
  const cache = useQueryClient();
  const { data, isError } = useQuery({
    queryKey: ['presigned-image', key],
    queryFn: () => loadImage(key),
    enabled: Boolean(key),
    staleTime: RENEW_AFTER_MS,
    retry: false,
    refetchInterval: ({ state }) => (state.status === 'error' ? RETRY_AFTER_MS : RENEW_AFTER_MS),
  });
  const url = data?.src ?? null;
  useEffect(() => {
    if (!url) return;
    // The browser may drop a loaded picture, and can't load it again offline or once its address has expired.
    const startAgain = ({ target }: Event) => {
      if (target instanceof HTMLImageElement && target.src === url)
        void cache.resetQueries({ queryKey: ['presigned-image', key], exact: true });
    };
    // Such an error doesn't bubble.
    addEventListener('error', startAgain, true);
    return () => removeEventListener('error', startAgain, true);
  }, [cache, key, url]);
  return { url, hasFailed: isError };
}
