/** Takes the place of records that could not be read, so that nobody takes them for none. */
import type { ReactNode } from 'react';
import type { Read } from '@/common/async/read';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';

interface ReadFailureProps {
  /** What was read, with its article: "las citas". */
  what: string;
  read: Pick<Read<unknown>, 'refetch' | 'isFetching'>;
  /** What else can be done. */
  children?: ReactNode;
}

export const ReadFailure = ({ what, read, children }: ReadFailureProps) => (
  <Alert
    kind="warning"
    role="alert"
    title={`No se pudo consultar ${what}`}
    action={<RetryButton isLoading={read.isFetching} onClick={() => void read.refetch()} />}
  >
    La lectura local falló y se reintentó sin éxito. No es que no haya nada: es que no se pudo leer.
    {children && <> {children}</>}
  </Alert>
);
