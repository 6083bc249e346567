/** Another screen sends somebody to be registered by naming the e-mail in the address. */
import { useEffect } from 'react';
import { useLocation } from 'wouter';

const PARAMETER = 'email';

/** Also where the desk keeps its path in the hash. */
const emailFromUrl = (): string | null => new URLSearchParams(location.search).get(PARAMETER);

/** Once: the address loses its query. */
export function usePrefillEmailFromUrl(prefill: (email: string) => void): void {
  const [path, navigate] = useLocation();
  useEffect(() => {
    const email = emailFromUrl();
    if (email === null) return;
    prefill(email);
    navigate(path, { replace: true });
  }, [path, navigate, prefill]);
}
