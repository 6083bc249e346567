import type { Read } from '@/common/async/read';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';

/** A failed read where there is room for one line only, as among the fields of a form. `what` is a plural. */
export const ReadFailure = ({ read, what }: { read: Read<unknown>; what: string }) => (
  <Alert
    kind="danger"
    title={`No se pudieron leer ${what}`}
    action={
      <Button variant="neutral" size="small" onClick={() => void read.refetch()}>
        Reintentar
      </Button>
    }
  />
);
