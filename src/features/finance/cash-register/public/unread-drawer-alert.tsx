/** Where money can leave the drawer: says that its session could not be read, and reads it again. */
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import type { EfectivoDelCajon } from './drawer-sufficiency';

export const UnreadDrawerAlert = ({
  errorDelResumen,
  reintentar,
}: Pick<EfectivoDelCajon, 'errorDelResumen' | 'reintentar'>) =>
  errorDelResumen && (
    <Alert
      kind="warning"
      title="No se pudo leer el turno"
      action={
        <Button size="small" variant="neutral" onClick={reintentar}>
          Reintentar
        </Button>
      }
    />
  );
