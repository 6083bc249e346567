/** The gym's members: how many there are, who they are and what can be done for them. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useLocation, useSearch } from 'wouter';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PageHeaderActions } from '@/common/page/page-header-parts';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import type { SelectionMode } from './bulk-selection';
import { criteriaFromAddress } from './member-list-criteria';
import { MemberListMenu } from './member-list-menu';
import { MemberListSection } from './member-list-section';
import { MemberStatsCards } from './member-stats-cards';

/** The mode in which members are chosen: as the menu was asked, or else as another screen's link asks in the address. */
function useSelectionMode() {
  const [path, navigate] = useLocation();
  const address = new URLSearchParams(useSearch());
  const [asked, setAsked] = useState<SelectionMode | null>(null);
  const isInAddress = address.get('accion') === 'avisar';
  const leave = () => {
    setAsked(null);
    if (!isInAddress) return;
    // Going back to this page would begin again.
    address.delete('accion');
    navigate(`${path}?${address}`, { replace: true });
  };
  return [asked ?? (isInAddress ? 'aviso' : null), setAsked, leave] as const;
}

export function MemberListPage() {
  const initialFilters = criteriaFromAddress(useSearch());
  // The table stays as it is for a user who may not select in this mode.
  const [modoSeleccion, setModoSeleccion, salirModoSeleccion] = useSelectionMode();
  return (
    <PermissionGuard
      access="members"
      fallback={
        <PermissionDenied
          variant="section"
          title="Acceso Restringido"
          description="No tienes permisos para acceder al módulo de gestión de socios. Contacta con tu administrador si necesitas acceso."
        />
      }
    >
      <Page fill>
        <PageHeader
          title="Gestión de Socios"
          subtitle="Membresías, renovaciones y control de acceso"
          rightContent={
            <>
              <MemberListMenu onSelect={setModoSeleccion} />
              <PageHeaderActions
                actions={[
                  {
                    label: 'Nuevo Socio',
                    icon: <Plus aria-hidden />,
                    href: ROUTES.MEMBERS.NEW,
                    access: 'members.new',
                    // While members are chosen, the main action is what they are chosen for.
                    variant: modoSeleccion ? 'secondary' : 'primary',
                  },
                ]}
              />
            </>
          }
        />
        <MemberStatsCards />
        <MemberListSection
          // The menu's own entry leads to the whole list, also from a filtered one.
          key={JSON.stringify(initialFilters)}
          initialFilters={initialFilters}
          modoSeleccion={modoSeleccion}
          onSalirModoSeleccion={salirModoSeleccion}
        />
      </Page>
    </PermissionGuard>
  );
}
