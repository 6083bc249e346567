/** Two roles that the owner made from the base roles. Nobody holds them yet. */
import type { AccessKey } from '@/common/access/access-tree';
import { BASE_ROLES } from '@/common/access/base-roles';
import type { Grant } from '@/common/access/effective-access';
import { normalizeGrants } from '@/common/rules/roles/normalize-grants';
import { roles } from '@main/powersync/tables/users.tables';
import { storeRoleAccess } from '../books/role-access';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

/**
 * `daysAgo` and `grants` are taken out before the insert; the other fields become columns of the
 * role.
 */
interface CustomRole {
  key: string;
  name: string;
  description: string;
  daysAgo: number;
  grants: Partial<Record<AccessKey, Grant>>;
}

/**
 * The first role copies the cashier's grants and the keys after the spread add to or replace them.
 * The lookup runs when the module loads, so a base role with the key 'cashier' must exist by then.
 */
const CUSTOM_ROLES: readonly CustomRole[] = [
  {
    key: 'weekend_lead',
    name: 'Encargado de fin de semana',
    description: 'Caja y recepción de sábado y domingo. Anula ventas y ve el inventario cuando no está la gerencia.',
    daysAgo: 210,
    grants: {
      ...BASE_ROLES.find(({ key }) => key === 'cashier')!.access.grants,
      'sales.day_sales.cancel_sale': 'on',
      'sales.day_sales.sale_amounts': 'on',
      'resources.inventory': 'on',
    },
  },
  {
    key: 'accountant',
    name: 'Contador externo',
    description: 'Consulta cortes, gastos y estadísticas para el cierre del mes. No cambia nada.',
    daysAgo: 95,
    grants: {
      dashboard: 'on',
      'dashboard.money': 'on',
      reports: 'on',
      'reports.statistics': 'on',
      'reports.statistics.amounts': 'on',
      'finance.cash_cut': 'on',
      'finance.cash_cut.amounts': 'on',
      'finance.expenses': 'on',
      'finance.expenses.amounts': 'on',
    },
  },
];

export function addCustomRoles(demo: DemoBuilder, { accounts }: Essentials): void {
  // The role is inserted inside the callback, so it is written while the builder's clock stands at
  // that day, with the owner as the acting user. Its new id then goes to `storeRoleAccess`
  // together with the normalized grants.
  for (const { daysAgo, grants, ...role } of CUSTOM_ROLES)
    demo.book(accounts['direccion@animo.example']!, demo.at(demo.daysAgo(daysAgo), '11:30'), (keeper) =>
      storeRoleAccess(keeper, demo.add(roles, role), normalizeGrants(grants)),
    );
}
