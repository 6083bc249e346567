/** The gym's members: how many there are, who they are and what can be done for them. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useSearch } from 'wouter';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { criteriaFromAddress } from './member-list-criteria';
import { MemberListSection } from './member-list-section';
import { MemberStatsCards } from './member-stats-cards';

export function MemberListPage() {
  const address = useSearch();
  const [initialFilters] = useState(() => criteriaFromAddress(address));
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
          actions={[
            { label: 'Nuevo Socio', icon: <Plus aria-hidden />, href: ROUTES.MEMBERS.NEW, access: 'members.new' },
          ]}
        />
        <MemberStatsCards />
        <MemberListSection initialFilters={initialFilters} />
      </Page>
    </PermissionGuard>
  );
}
