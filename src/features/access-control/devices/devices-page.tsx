/** The access terminals that this computer talks to, and the entries as they happen. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { AccessMonitorContent } from '../public/access-monitor-content';
import { DevicesTab } from './devices-tab';

const BACK = { backTo: ROUTES.ADMIN.SETTINGS, backLabel: 'Volver a Configuración' };

const TABS = [
  { key: 'devices', label: 'Dispositivos' },
  { key: 'monitor', label: 'Monitor en Tiempo Real', access: 'settings.access_control.monitor' },
] as const;

export const DevicesPage = () => (
  <PermissionGuard
    access="settings.access_control"
    fallback={
      <PermissionDenied
        {...BACK}
        subtitle="No tienes permisos para gestionar control de acceso"
        description="Necesitas permisos de administrador en el módulo de Configuración para acceder a esta sección."
      />
    }
  >
    <DevicesPageContent />
  </PermissionGuard>
);

function DevicesPageContent() {
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(TABS);
  return (
    <Page>
      <PageHeader
        {...BACK}
        title="Control de Acceso"
        subtitle="Gestiona dispositivos Hikvision y monitorea accesos en tiempo real"
      />
      <Tabs value={activeTab} onValueChange={setActiveTab} className="flex flex-col gap-3">
        <TabsList className="self-start">
          {tabs.map((tab) => (
            <TabsTrigger key={tab.key} value={tab.key} access={'access' in tab ? tab.access : undefined}>
              {tab.label}
            </TabsTrigger>
          ))}
        </TabsList>
        {/* A running repair and the offer to undo one outlive a look at the monitor. */}
        <TabsContent value="devices" keepMounted>
          <DevicesTab />
        </TabsContent>
        <TabsContent value="monitor">
          <AccessMonitorContent />
        </TabsContent>
      </Tabs>
    </Page>
  );
}
