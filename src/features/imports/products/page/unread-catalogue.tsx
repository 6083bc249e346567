import type { Read } from '@/common/async/read';
import { Card } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';

/** In place of a step that needs the catalogue. */
export const CatalogoNoLeido = ({ lectura }: { lectura: Read<unknown> }) => (
  <Card className="min-h-60">
    <FailedNotice
      title="No se pudo leer tu catálogo"
      message={lectura.error?.message}
      retry={() => void lectura.refetch()}
      retrying={lectura.isFetching}
    />
  </Card>
);
