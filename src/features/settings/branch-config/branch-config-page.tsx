/** The settings of the session's branch, in tabs. What is typed outlasts its tab; that of folios and fees lives here. */
import { Bell, CalendarClock, FileText, Hash, Image, Percent, Truck, Users, Wallet, Wrench } from 'lucide-react';
import { useBranchName } from '@/common/gym-identity';
import { useGymContext } from '@/common/session/use-gym-context';
import { type DynamicTab, DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Alert } from '@/common/ui/feedback/alert';
import { UnsavedSettingsGuard } from '@/features/settings/layout/public/settings-form';
import { SettingsGuard, SettingsPage } from '@/features/settings/layout/public/settings-page';
import { BrandTab } from './brand/brand-tab';
import { DocumentsTab } from './documents/documents-tab';
import { useDeleteGymDocumentMutation, useUploadGymDocumentMutation } from './documents/use-gym-documents';
import { CapacityTab } from './fees/capacity-tab';
import { FinanceTab } from './fees/finance-tab';
import { MaintenanceThresholdsTab } from './fees/maintenance-thresholds-tab';
import { MembershipsTab } from './fees/memberships-tab';
import { useFeeForm } from './fees/use-fee-form';
import { FoliosTab } from './folios/folios-tab';
import { useFolioSettings } from './folios/use-folio-settings';
import { NotificationsTab } from './recipients/notifications-tab';
import { ProviderResponseTimesCard } from './response-times/provider-response-times-card';
import { BranchTaxesTab } from './taxes/branch-taxes-tab';

/**
 * Settles which branch is being configured before any settings are read. The session check comes
 * first because the inner component needs a branch id that is not null.
 */
export function BranchConfigPage() {
  const { gymId, branchId } = useGymContext();
  if (!branchId) return <Alert kind="danger" title="No tienes una sucursal asignada. Contacta al administrador." />;
  // The key ties all state below to one branch. When the session moves to another, React mounts
  // the settings anew, so unsaved folios or fees of the previous branch can't be carried over and
  // saved under the new id.
  return (
    <SettingsGuard access="settings.branch_config" refusal="No tienes permisos para configurar la sucursal">
      <BranchSettings key={branchId} gymId={gymId ?? ''} branchId={branchId} />
    </SettingsGuard>
  );
}

/**
 * Holds the state that several tabs share or that must survive a change of tab. A single fee form
 * feeds the finance, memberships, maintenance and capacity tabs, so edits made in one of them are
 * part of the same unsaved form as those in the others.
 */
function BranchSettings({ gymId, branchId }: { gymId: string; branchId: string }) {
  const branchName = useBranchName();
  const folios = useFolioSettings(branchId, gymId);
  const fees = useFeeForm(branchId);
  // Both document mutations are created here and not in their tab, so a running upload or deletion
  // keeps its pending state while the user looks at another tab.
  const upload = useUploadGymDocumentMutation();
  const deletion = useDeleteGymDocumentMutation();

  // Tabs take one of two ways to keep what was typed. Those given a form or settings object from
  // above can be unmounted freely; taxes, suppliers and notifications receive just ids, so they
  // stay mounted to keep whatever they hold themselves. A new tab with local inputs needs one of
  // the two.
  const tabs: DynamicTab[] = [
    { key: 'folios', label: 'Folios', icon: Hash, content: <FoliosTab folios={folios} /> },
    { key: 'finanzas', label: 'Finanzas', icon: Wallet, content: <FinanceTab form={fees} branchId={branchId} /> },
    {
      key: 'impuestos',
      keepMounted: true,
      label: 'Impuestos',
      icon: Percent,
      content: <BranchTaxesTab gymId={gymId} branchId={branchId} />,
    },
    { key: 'membresias', label: 'Membresías', icon: CalendarClock, content: <MembershipsTab form={fees} /> },
    { key: 'mantenimiento', label: 'Mantenimiento', icon: Wrench, content: <MaintenanceThresholdsTab form={fees} /> },
    { key: 'capacidad', label: 'Capacidad', icon: Users, content: <CapacityTab form={fees} /> },
    {
      key: 'proveedores',
      keepMounted: true,
      label: 'Proveedores',
      icon: Truck,
      content: <ProviderResponseTimesCard branchId={branchId} />,
    },
    {
      key: 'documentos',
      label: 'Documentos',
      icon: FileText,
      content: <DocumentsTab gymId={gymId} upload={upload} deletion={deletion} />,
    },
    { key: 'marca', label: 'Marca', icon: Image, content: <BrandTab gymId={gymId} /> },
    {
      key: 'notificaciones',
      keepMounted: true,
      label: 'Notificaciones',
      icon: Bell,
      content: <NotificationsTab branchId={branchId} />,
    },
  ];

  // Refreshing reads folios and fees again together, the two sources held in this component. The
  // guard against leaving watches the same two, so it is raised by an edit in either one.
  return (
    <SettingsPage
      title="Configuración de Sucursal"
      subtitle="Personaliza los parametros de tu sucursal"
      badges={branchName ? [{ label: branchName }] : []}
      refresh={{ isLoading: folios.isLoading, onRefresh: () => Promise.all([folios.refetch(), fees.refetch()]) }}
    >
      <DynamicTabs tabs={tabs} tabsListClassName="gap-0 *:px-2.5" contentClassName="pt-4 pb-0" />
      <UnsavedSettingsGuard when={fees.isUnsaved || folios.isEdited} />
    </SettingsPage>
  );
}
