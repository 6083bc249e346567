/** What this computer could not upload, and what the server could not save as it was sent. */
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { ROUTES } from '@/common/routing/routes';
import { LocalChangesCard } from './local-changes-card';
import { ServerDropsCard } from './server-drops-card';

export const SyncErrorsPage = () => (
  <Page>
    <PageHeader
      backTo={ROUTES.ADMIN.SETTINGS}
      backLabel="Volver a Configuración"
      title="Errores de sincronización"
      subtitle="Dos listas distintas y con remedios distintos: lo que ESTA computadora no ha podido subir, y lo que el servidor guardó incompleto en cualquier equipo del gimnasio."
    />
    <LocalChangesCard />
    <ServerDropsCard />
  </Page>
);
