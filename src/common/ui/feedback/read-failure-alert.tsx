import { Alert } from './alert';
import { RetryButton } from './retry-button';

interface ReadFailureAlertProps {
  read: { refetch: () => unknown };
  /** A plural with its article: "los documentos". */
  what: string;
}

/** A failed read where there is room for one line only, as among the fields of a form. */
export const ReadFailureAlert = ({ read, what }: ReadFailureAlertProps) => (
  <Alert
    kind="danger"
    title={`No se pudieron leer ${what}`}
    action={<RetryButton onClick={() => void read.refetch()} />}
  />
);
