/** Loans of articles to members. */
import { action, area, tab } from '../define-node';

/**
 * Describes the loans area: one tab for loans in progress and one for the articles that can be
 * lent, both readable with the same loans:read as the area. Writing is split by verb and not by
 * tab. For example, loans:create covers both 'loans.active.lend' and 'loans.items.create', so
 * these codes cannot let someone lend an article without also letting them register new ones. Only
 * deleting an article asks for loans:delete.
 */
export const loans = [
  area('loans', 'Préstamos', ['loans:read'], { route: '/loans' }),
  tab('loans.active', 'Préstamos Activos', ['loans:read']),
  action('loans.active.lend', 'Nuevo préstamo', ['loans:create'], {
    help: 'Presta un artículo a un socio. Necesita internet (POST /member-loans) y pide loans:create.',
  }),
  action('loans.active.return', 'Registrar devolución', ['loans:update'], {
    help: 'Recibe el artículo, o le recuerda al socio que pase a devolverlo. Necesita internet (POST /member-loans/:id/return) y pide loans:update.',
  }),
  tab('loans.items', 'Artículos', ['loans:read']),
  action('loans.items.create', 'Nuevo artículo', ['loans:create'], {
    help: 'Da de alta un artículo que se presta. Necesita internet (POST /loan-items) y pide loans:create.',
  }),
  action('loans.items.edit', 'Editar artículo', ['loans:update'], {
    help: 'Cambia los datos de un artículo. Necesita internet (PATCH /loan-items/:id) y pide loans:update.',
  }),
  action('loans.items.delete', 'Eliminar artículo', ['loans:delete'], {
    help: 'Quita un artículo de la lista. Necesita internet (DELETE /loan-items/:id) y pide loans:delete.',
  }),
];
