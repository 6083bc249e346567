/** Shows a stored image: its address is signed by the server and good for a while only. */
import { useQuery } from '@tanstack/react-query';
import { restCall } from '../server/rest-calls';
import { createApiClient } from '../session/session';

const RENEW_AFTER_MS = 10 * 60_000;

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

export const usePresignedImageUrl = (key: string | null | undefined): string | null => usePresignedImage(key).url;

/** For screens that tell an image without an address from none. */
export function usePresignedImage(key: string | null | undefined): { url: string | null; hasFailed: boolean } {
  const { data, isError } = useQuery({
    queryKey: ['presigned-image-url', key],
    queryFn: async () => {
      const url = await getPresignedDownloadUrl(key);
      if (!url) throw new Error('No se pudo firmar la URL de la imagen');
      return url;
    },
    enabled: Boolean(key),
    staleTime: RENEW_AFTER_MS,
    refetchInterval: RENEW_AFTER_MS,
  });
  return { url: data ?? null, hasFailed: isError };
}
