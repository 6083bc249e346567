/*
 * Shows the settings screen for announcement templates behind a read permission; a user without it
 * gets a denial notice with the same way back. TemplatesManager does the rest and checks the edit
 * right by itself, so a reader who passes this guard may still see no buttons for changing
 * anything. No closeButton is passed, since the card, unlike a dialog, has nothing to close.
 */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { Card } from '@/common/ui/display/card';
import { TemplatesManager } from './templates-manager';

export const AnnouncementTemplatesPage = () => (
  <PermissionGuard
    access="settings.announcement_templates"
    fallback={
      <PermissionDenied
        {...BACK_TO_SETTINGS}
        subtitle="No tienes permisos para ver las plantillas de avisos"
        description="Necesitas permisos de lectura en el módulo de Configuración para acceder a esta sección."
      />
    }
  >
    <Page fill>
      <PageHeader
        {...BACK_TO_SETTINGS}
        title="Plantillas de avisos"
        subtitle="Los textos con los que recepción avisa a socios y personal. Se comparten con todas las cajas y con la web."
      />
      <Card className="min-h-80 flex-1 overflow-hidden pt-4 [--dialog-padding:0px]">
        <TemplatesManager />
      </Card>
    </Page>
  </PermissionGuard>
);
