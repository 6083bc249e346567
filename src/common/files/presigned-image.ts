/** Shows a stored image: its address is signed by the server and good for a while only. */
import { type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { MINUTE_MS } from '../days/time-zones';
import { restCall } from '../server/rest-calls';
import { createApiClient } from '../session/session';

const RENEW_AFTER_MS = 10 * MINUTE_MS;
const RETRY_AFTER_MS = 20_000;

/** Enough to come back to a screen without downloading its pictures again. */
const MOST_UNSHOWN = 200;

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

interface HeldImage {
  /** An open screen goes on showing it after its own address has expired. */
  image: HTMLImageElement;
  /** The newest: the image's own expires. */
  address: string;
}

async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  await image.decode();
  return image;
}

/** A renewal keeps the picture that is held: an open screen would otherwise download all of its pictures again. */
async function holdImage(key: string | null | undefined, held: HeldImage | undefined): Promise<HeldImage> {
  const address = await getPresignedDownloadUrl(key);
  if (!address) throw new Error('No se pudo firmar la URL de la imagen');
  return { image: held?.image ?? (await loadImage(address)), address };
}

/** Whoever pages through a long list would otherwise fill the memory with pictures that no screen shows any more. */
function releaseUnshown(cache: QueryClient): void {
  const unshown = cache.getQueryCache().findAll({ queryKey: ['presigned-image'], type: 'inactive' });
  for (const query of unshown.slice(0, -MOST_UNSHOWN)) cache.getQueryCache().remove(query);
}

/** Null also until the picture is loaded, and while it can't be, so that no screen shows a broken one. */
export const usePresignedImageUrl = (key: string | null | undefined): string | null => usePresignedImage(key).url;

interface PresignedImage {
  /** Only for an `<img>` of this window, which holds the picture: the address itself may have expired. */
  url: string | null;
  /** For whatever loads the file again, such as a link to it. */
  address: string | null;
  /** Tells an image that can't be shown from none. */
  hasFailed: boolean;
}

export function usePresignedImage(key: string | null | undefined): PresignedImage {
  const cache = useQueryClient();
  const queryKey = ['presigned-image', key];
  const { data, isError } = useQuery({
    queryKey,
    async queryFn() {
      const held = await holdImage(key, cache.getQueryData(queryKey));
      // Not before: while a screen opens, the pictures of its later tiles don't count as shown yet.
      releaseUnshown(cache);
      return held;
    },
    enabled: Boolean(key),
    staleTime: RENEW_AFTER_MS,
    retry: false,
    // A hidden window renews nothing, so a link would lead to an expired address when the window is back.
    refetchOnWindowFocus: true,
    refetchInterval: ({ state }) => (state.status === 'error' ? RETRY_AFTER_MS : RENEW_AFTER_MS),
  });
  const url = data?.image.src ?? null;
  useEffect(() => {
    if (!url) return;
    // The browser may drop a loaded picture, and can't load it again offline or once its address has expired.
    const startAgain = ({ target }: Event) => {
      if (!(target instanceof HTMLImageElement) || target.src !== url) return;
      // A picture that is shown many times fails as often, and each place hears of each failure.
      const isHeld = cache.getQueryData<HeldImage>(['presigned-image', key])?.image.src === url;
      if (isHeld) void cache.resetQueries({ queryKey: ['presigned-image', key], exact: true });
    };
    // Such an error doesn't bubble.
    addEventListener('error', startAgain, true);
    return () => removeEventListener('error', startAgain, true);
  }, [cache, key, url]);
  return { url, address: data?.address ?? null, hasFailed: isError };
}
