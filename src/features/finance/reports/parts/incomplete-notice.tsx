/** After a change of user, the sums of a report lack the rows that are still on their way, however long the line takes. */
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { Alert } from '@/common/ui/feedback/alert';

export const IncompleteNotice = () =>
  useSyncStatus().awaitsOwnRows && (
    <Alert kind="warning" title="Estas cifras todavía están incompletas">
      Acaba de cambiar el usuario de esta computadora y aún se reciben las ventas y los gastos que tú puedes ver. Las
      cifras se completan solas.
    </Alert>
  );
