/** A page of the classes, for those who may use it. */
import { PageGuard, type PageGuardProps } from '@/common/page/page-guard';
import { ROUTES } from '@/common/routing/routes';

const TEXTS = {
  where: 'el módulo de Clases para acceder a esta página',
  backTo: ROUTES.CLASSES.LIST,
  backLabel: 'Volver a Clases',
};

export const ClassesGuard = (props: PageGuardProps) => <PageGuard {...TEXTS} {...props} />;
