/** Where money can leave the drawer: says that its session could not be read, and reads it again. */
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import type { EfectivoDelCajon } from './drawer-sufficiency';

export const UnreadDrawerAlert = ({
  errorDelResumen,
  reintentar,
}: Pick<EfectivoDelCajon, 'errorDelResumen' | 'reintentar'>) =>
  errorDelResumen && (
    <Alert kind="warning" title="No se pudo leer el turno" action={<RetryButton onClick={reintentar} />} />
  );
