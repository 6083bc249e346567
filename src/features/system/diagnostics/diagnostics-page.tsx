/** Whether this station works, and the ways to set it up again. */
import { WandSparkles } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { ROUTES } from '@/common/routing/routes';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { SystemStatusPanel } from '@/features/system/health/public/system-status-panel';
import { ResetSetupButton } from '@/features/system/setup-wizard/public/reset-setup-button';
import { TerminalCapacitySection } from './terminal-capacity-section';

/**
 * Handed to the status panel as the pause between two looks at the health.
 */
const HEALTH_POLL_MS = 5000;

const TITLE = 'Diagnóstico del sistema';
/**
 * The outer guard replaces the whole page with a refusal. The two inner ones have no fallback, so
 * a button the user may not press is simply absent, and running the wizard again and resetting the
 * setup are granted separately. When both are missing, the empty:hidden class removes their row
 * and the card keeps only its heading; a wrapper around the guards would leave an empty row.
 * TerminalCapacitySection has no guard here and decides by itself whether it shows:
 * settings.diagnostics alone doesn't bring it up.
 */
export const DiagnosticsPage = () => (
  <PermissionGuard
    access="settings.diagnostics"
    fallback={
      <PermissionDenied subtitle="No tienes permisos para ver el diagnóstico del sistema" {...BACK_TO_SETTINGS} />
    }
  >
    <Page>
      <PageHeader
        title={TITLE}
        subtitle="Estado de la nube, la sincronización y los dispositivos de esta computadora"
        {...BACK_TO_SETTINGS}
      />
      <Card>
        <CardHeader>
          <CardTitle>Estado del sistema</CardTitle>
        </CardHeader>
        <CardContent>
          <SystemStatusPanel pollMs={HEALTH_POLL_MS} />
        </CardContent>
      </Card>
      <TerminalCapacitySection />
      <Card>
        <CardHeader>
          <CardTitle>Asistente de configuración</CardTitle>
          <CardDescription>
            Vuelve a ejecutar el asistente para reconfigurar la impresora, el terminal o el lector de huellas sin perder
            tus datos.
          </CardDescription>
        </CardHeader>
        <CardContent className="flex-row flex-wrap gap-2 empty:hidden">
          <PermissionGuard access="settings.setup_wizard">
            <Button variant="neutral" outline icon={<WandSparkles aria-hidden />} linkTo={ROUTES.SETTINGS.SETUP_WIZARD}>
              Re-ejecutar asistente
            </Button>
          </PermissionGuard>
          <PermissionGuard access="settings.diagnostics.reset_setup">
            <ResetSetupButton />
          </PermissionGuard>
        </CardContent>
      </Card>
    </Page>
  </PermissionGuard>
);
