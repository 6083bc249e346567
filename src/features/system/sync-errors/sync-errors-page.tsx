/** What this computer could not upload, and what the server could not save as it was sent. */
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { LocalChangesCard } from './local-changes-card';
import { ServerDropsCard } from './server-drops-card';

export const SyncErrorsPage = () => (
  <Page>
    <PageHeader
      {...BACK_TO_SETTINGS}
      title="Errores de sincronización"
      subtitle="Dos listas distintas y con remedios distintos: lo que ESTA computadora no ha podido subir, y lo que el servidor guardó incompleto en cualquier equipo del gimnasio."
    />
    <LocalChangesCard />
    <ServerDropsCard />
  </Page>
);
