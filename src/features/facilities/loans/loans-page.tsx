/** The front desk lends towels and equipment here, takes them back, and keeps the list of what it lends. */
import { HandHelping, Package } from 'lucide-react';
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { ItemsTab } from './items-tab';
import { LoansTab } from './loans-tab';

/**
 * Returns a fragment, without a wrapper of its own, so that heading and table can be direct
 * children of the tab's flex column and take part in its gap and height.
 */
const Section = ({ title, description, children }: { title: string; description: string; children: ReactNode }) => (
  <>
    <div className="flex flex-wrap items-baseline gap-x-3 px-1">
      <h2 className="text-base font-semibold">{title}</h2>
      <p className="text-sm text-secondary">{description}</p>
    </div>
    {children}
  </>
);

/**
 * Each tab names its own permission, apart from the one for the page. The contents are only
 * elements here; a tab's queries start once it is mounted. `as const` keeps keys and permissions
 * as literal types.
 */
const LOANS_TABS = [
  {
    key: 'loans',
    label: 'Préstamos Activos',
    access: 'loans.active',
    icon: HandHelping,
    content: (
      <Section title="Préstamos Activos" description="Artículos prestados pendientes de devolución">
        <LoansTab />
      </Section>
    ),
  },
  {
    key: 'items',
    label: 'Artículos',
    access: 'loans.items',
    icon: Package,
    content: (
      <Section
        title="Catálogo de Artículos"
        description="Gestiona los artículos disponibles para préstamo en tu sucursal"
      >
        <ItemsTab />
      </Section>
    ),
  },
] as const;

/**
 * `Loans` is a component of its own, so its hook runs only after the guard has let the user in.
 */
export const LoansPage = () => (
  <PermissionGuard
    access="loans"
    fallback={<p className="m-auto text-secondary">No tiene permiso para ver esta sección</p>}
  >
    <Loans />
  </PermissionGuard>
);

function Loans() {
  const { tabs } = useVisibleTabs(LOANS_TABS);
  // `min-h-0` on each level lets the flex children shrink below their content; without it a long
  // table would stretch the page instead of scrolling inside it.
  return (
    <Page fill>
      <PageHeader
        title="Préstamos de Utilidades"
        subtitle="Gestiona los artículos disponibles y los préstamos activos"
      />
      <DynamicTabs
        tabs={tabs}
        defaultValue="loans"
        className="flex min-h-0 flex-1 flex-col"
        contentClassName="flex min-h-0 flex-1 flex-col gap-3 py-3"
      />
    </Page>
  );
}
