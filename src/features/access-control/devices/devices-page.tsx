/** The access terminals that this computer talks to, and the entries as they happen. */
import { Activity, DoorOpen } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_SETTINGS } from '@/common/page/ways-back';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { AccessMonitorContent } from '../public/access-monitor-content';
import { DevicesTab } from './devices-tab';

/**
 * The monitor tab names an access key of its own, so a person who may open the page can still be
 * without that tab. The devices tab names none and relies on the guard around the page. `as const`
 * keeps the keys literal, which lets them index CONTENTS below.
 */
const TABS = [
  { key: 'devices', label: 'Dispositivos', icon: DoorOpen },
  { key: 'monitor', label: 'Monitor en Tiempo Real', icon: Activity, access: 'settings.access_control.monitor' },
] as const;

export const DevicesPage = () => (
  <PermissionGuard
    access="settings.access_control"
    fallback={
      <PermissionDenied
        {...BACK_TO_SETTINGS}
        subtitle="No tienes permisos para gestionar control de acceso"
        description="Necesitas permisos de administrador en el módulo de Configuración para acceder a esta sección."
      />
    }
  >
    <DevicesPageContent />
  </PermissionGuard>
);

/**
 * Keyed by the same keys as TABS: a tab added there needs an entry here, or it would be spread
 * into DynamicTabs without content.
 */
const CONTENTS = {
  // A running repair and the offer to undo one outlive a look at the monitor.
  devices: { content: <DevicesTab />, keepMounted: true },
  monitor: { content: <AccessMonitorContent /> },
};

function DevicesPageContent() {
  // The content is joined after the tabs have been chosen, so a tab left out by the hook is never
  // paired with its element. With no active tab the value is passed on as undefined.
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(TABS);
  return (
    <Page>
      <PageHeader
        {...BACK_TO_SETTINGS}
        title="Control de Acceso"
        subtitle="Gestiona dispositivos Hikvision y monitorea accesos en tiempo real"
      />
      <DynamicTabs
        value={activeTab ?? undefined}
        onValueChange={setActiveTab}
        tabs={tabs.map((tab) => ({ ...tab, ...CONTENTS[tab.key] }))}
        contentClassName="pt-3 pb-0"
      />
    </Page>
  );
}
