/** An older address of a class: it leads to the recurring class. */
import { Redirect } from 'wouter';
import { ROUTES } from '@/common/routing/routes';

export const ClassDetailPage = ({ id }: { id?: string }) => (
  <Redirect replace to={id ? ROUTES.CLASSES.TEMPLATES.DETAIL(id) : ROUTES.CLASSES.LIST} />
);
