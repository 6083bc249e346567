/** An address for each route of the program, with ids of rows that exist. */
import { ROUTES } from '@/common/routing/routes';

const anyRowOf = (table: string) => `SELECT id FROM "${table}" WHERE deleted_at IS NULL`;

/** For each route with parameters, a query whose columns fill them in. */
const PARAMETERS: Record<string, string> = {
  [ROUTES.MEMBERS.RENEW(':id')]: anyRowOf('members'),
  [ROUTES.MEMBERS.DETAIL(':id')]: anyRowOf('members'),
  [ROUTES.CLASSES.INSTRUCTORS.EDIT(':id')]: anyRowOf('INSTRUCTORS'),
  [ROUTES.CLASSES.INSTRUCTORS.DETAIL(':id')]: anyRowOf('INSTRUCTORS'),
  [ROUTES.CLASSES.TEMPLATES.EDIT(':id')]: anyRowOf('CLASS_TEMPLATES'),
  [ROUTES.CLASSES.TEMPLATES.DETAIL(':id')]: anyRowOf('CLASS_TEMPLATES'),
  [ROUTES.CLASSES.SPECIALISTS.EDIT(':id')]: anyRowOf('SPECIALISTS'),
  [ROUTES.CLASSES.DETAIL(':id')]: anyRowOf('CLASS_TEMPLATES'),
  [ROUTES.APPOINTMENTS.EDIT(':id')]: anyRowOf('APPOINTMENTS'),
  [ROUTES.APPOINTMENTS.DETAIL(':id')]: anyRowOf('APPOINTMENTS'),
  [ROUTES.CHALLENGES.DETAIL(':id')]: anyRowOf('gym_challenges'),
  [ROUTES.EMPLOYEES.DETAIL(':id')]: anyRowOf('EMPLOYEES'),
  [ROUTES.USERS.DETAIL(':id')]: anyRowOf('USERS'),
  [ROUTES.EXPENSES.DETAIL(':id')]: anyRowOf('EXPENSES'),
  [ROUTES.INVENTORY.COUNTS.ANALYSIS(':countId', ':productId')]:
    'SELECT count_id AS countId, product_id AS productId FROM inventory_count_lines',
  [ROUTES.INVENTORY.COUNTS.DETAIL(':id')]: anyRowOf('inventory_counts'),
  [ROUTES.MAINTENANCE.DETAIL(':id')]: anyRowOf('maintenance_orders'),
  [ROUTES.CORPORATE_AGREEMENTS.DETAIL(':id')]: anyRowOf('corporate_agreements'),
  [ROUTES.SETTINGS.ACCESS_ROLE]: 'SELECT id AS roleId FROM "ROLES"',
};

/** Where the gym has no such row, the address has an unknown id, which the page must survive too. */
export async function addressOf(
  pattern: string,
  firstRow: (sql: string) => Promise<object | undefined> | object | undefined,
): Promise<string> {
  if (!pattern.includes(':')) return pattern;
  const query = PARAMETERS[pattern];
  if (!query) throw new Error(`Add a query for ${pattern} to PARAMETERS`);
  const row = (await firstRow(`${query} LIMIT 1`)) as Record<string, string> | undefined;
  return pattern.replace(/:(\w+)/g, (_parameter, name: string) => row?.[name] ?? crypto.randomUUID());
}
