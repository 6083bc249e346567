/** Companies whose employees get a discount. */
import { action, area, section, tab } from '../define-node';

/**
 * Lists the permission nodes for company agreements, which have no resource of their own: they
 * borrow the `promotions:*` pairs, so a change to who holds those also changes who reaches these
 * screens. The exception is accrediting members, which takes `members:update`, because it changes
 * a person's discount and not the agreement. Editing covers the agreement together with its tiers
 * and lists the update, create and delete pairs. The three tabs of the detail screen ask for the
 * same `promotions:read` as the screen itself.
 */
export const corporateAgreements = [
  area('corporate_agreements', 'Convenios', ['promotions:read'], { route: '/corporate-agreements', group: 'admin' }),
  action('corporate_agreements.create', 'Nuevo convenio', ['promotions:create'], {
    help: 'Da de alta una empresa con descuento para su gente. Funciona sin internet (sube con POST /corporate-agreements) y pide promotions:create.',
  }),
  section('corporate_agreements.detail', 'Detalle del convenio', ['promotions:read'], {
    route: '/corporate-agreements/:id',
  }),
  tab('corporate_agreements.detail.tiers', 'Tramos', ['promotions:read']),
  tab('corporate_agreements.detail.members', 'Socios acreditados', ['promotions:read']),
  tab('corporate_agreements.detail.movements', 'Movimientos', ['promotions:read']),
  action(
    'corporate_agreements.detail.edit',
    'Editar convenio y tramos',
    ['promotions:update', 'promotions:create', 'promotions:delete'],
    {
      help: 'Cambia el convenio, sus tramos y el tramo fijo. Funciona sin internet (sube con PATCH /corporate-agreements/:id) y pide promotions:update.',
    },
  ),
  action('corporate_agreements.detail.accredit', 'Acreditar o quitar socios', ['members:update'], {
    help: 'Confirma quién trabaja en la empresa, o le quita el descuento. Funciona sin internet (sube con POST /corporate-agreement-members) y pide members:update.',
  }),
];
