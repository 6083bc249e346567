/** Announces the rewards programme, which is still to come. Nothing here reads or writes data. */
import { ChartColumn, History, Target, Users } from 'lucide-react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_PROMOTIONS } from '@/common/page/ways-back';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';

/**
 * Built once when the module loads, since nothing in it depends on the user. `as const` keeps each
 * key a literal, so `access` gets an exact type such as 'promotions.rewards.history'. The title
 * and text are moved into the content, and the key, icon and label stay on the tab. A new key
 * therefore also needs a permission of the same name.
 */
const REWARDS_TABS = (
  [
    {
      key: 'qualified',
      icon: Users,
      label: 'Usuarios Calificados',
      title: 'Usuarios Calificados',
      text: 'Próximamente: Lista de usuarios que califican para recompensas basado en su actividad',
    },
    {
      key: 'strategies',
      icon: Target,
      label: 'Estrategias',
      title: 'Estrategias de Recompensas',
      text: 'Próximamente: Configuración de estrategias de fidelización y recompensas',
    },
    {
      key: 'history',
      icon: History,
      label: 'Historial',
      title: 'Historial de Recompensas',
      text: 'Próximamente: Visualización del historial de recompensas aplicadas',
    },
    {
      key: 'effectiveness',
      icon: ChartColumn,
      label: 'Efectividad',
      title: 'Efectividad del Programa',
      text: 'Próximamente: Métricas y análisis de efectividad del programa de recompensas',
    },
  ] as const
).map(({ title, text, ...tab }) => ({
  ...tab,
  access: `promotions.rewards.${tab.key}` as const,
  content: <EmptyStateCard icon={<tab.icon />} title={title} description={text} />,
}));

/**
 * The page has a permission of its own, besides the one on each tab. Rewards is a separate
 * component so that its hook belongs to the guarded content and not to this wrapper.
 */
export const RewardsPage = () => (
  <PermissionGuard
    access="promotions.rewards"
    fallback={
      <PermissionDenied
        {...BACK_TO_PROMOTIONS}
        subtitle="No tienes permisos para ver el programa de recompensas"
        description="Necesitas permisos de lectura en el módulo de Promociones para acceder a esta sección."
      />
    }
  >
    <Rewards />
  </PermissionGuard>
);

/**
 * The tabs pass through useVisibleTabs before they are drawn, so the list shown may differ from
 * REWARDS_TABS. The default value has to match one of the keys there.
 */
function Rewards() {
  const { tabs } = useVisibleTabs(REWARDS_TABS);
  return (
    <Page>
      <PageHeader
        {...BACK_TO_PROMOTIONS}
        title="Programa de Recompensas"
        subtitle="Gestiona las estrategias de fidelización y recompensas para los socios"
      />
      <DynamicTabs tabs={tabs} defaultValue="qualified" contentClassName="py-3" />
    </Page>
  );
}
