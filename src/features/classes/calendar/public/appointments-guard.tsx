/** A page of the appointments, for those who may use it. */
import { PageGuard, type PageGuardProps } from '@/common/page/page-guard';
import { ROUTES } from '@/common/routing/routes';

const TEXTS = {
  where: 'el módulo de Citas para acceder a esta sección',
  backTo: ROUTES.APPOINTMENTS.LIST,
  backLabel: 'Volver a Citas',
};

export const AppointmentsGuard = (props: PageGuardProps) => <PageGuard {...TEXTS} {...props} />;
