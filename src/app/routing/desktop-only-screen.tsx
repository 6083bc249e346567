/** Stands in a plain browser for a page that needs this computer's hardware or files. */
import { ArrowLeft, MonitorDown } from 'lucide-react';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Notice } from '@/common/ui/feedback/notice';

/**
 * `RouteGuard` returns this before it looks at the session, so it shows whatever the user's rights
 * are. The title is marked as a level 1 heading because no `PageHeader` is drawn here. The button
 * leads to a route that is judged by itself on arrival.
 */
export const DesktopOnlyScreen = () => (
  <Notice
    className="max-w-md"
    icon={<MonitorDown aria-hidden />}
    title={
      <span role="heading" aria-level={1}>
        Disponible solo en la app de escritorio
      </span>
    }
    description="Esta función usa hardware o configuración local del equipo (impresoras, lectores, dispositivos de acceso) y no puede ejecutarse desde el navegador. Ábrela desde Nubo Desk instalado en la computadora del gimnasio."
    action={
      <Button variant="secondary" icon={<ArrowLeft aria-hidden />} linkTo={ROUTES.DASHBOARD}>
        Volver al inicio
      </Button>
    }
  />
);
