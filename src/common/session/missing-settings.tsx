import { lacksServerAddress } from '../rest/api-address';
import { Alert } from '../ui/feedback/alert';

/** Stands wherever somebody signs in: without a server, that fails as if the internet were down. */
export const MissingSettings = () =>
  lacksServerAddress() && (
    <Alert kind="danger" title="Falta la configuración del gimnasio">
      Pon su archivo .env, con VITE_API_URL y VITE_POWERSYNC_URL, junto al instalador de Nubo Desk y ejecútalo de nuevo
      en este equipo.
    </Alert>
  );
