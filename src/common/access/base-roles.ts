/** The role templates that every gym finds ready: it assigns them as they are, or copies one to make its own. */
import { ACCESS_PROFILE_VERSION, ACCESS_TREE_REVISION, type AccessProfile } from './access-profile';
import { accessIndex, type AccessKey } from './access-tree';
import type { AccessGrants } from './effective-access';

export interface BaseRole {
  key: string;
  name: string;
  description: string;
  /**
   * Has the form that parseAccessProfile returns for a stored role: a node is granted as 'on' or
   * 'mask', and one without a grant of its own is simply left out.
   */
  access: AccessProfile;
}

/**
 * Stamps the grants with the present revision, so migrateAccessProfile finds nothing due when it
 * brings them up to that same revision. A node split out of another must therefore be added to the
 * lists below by hand, unless everythingBut picks it up.
 */
const profileOf = (grants: AccessGrants): AccessProfile => ({
  v: ACCESS_PROFILE_VERSION,
  rev: ACCESS_TREE_REVISION,
  grants,
});

/**
 * The parameter type makes a misspelt key fail to compile. A key given twice ends up as one entry.
 */
const on = (...keys: AccessKey[]): AccessGrants => Object.fromEntries(keys.map((key) => [key, 'on']));

/** The whole tree but these actions and separately granted screens, with what lies below them. */
function everythingBut(...without: AccessKey[]): AccessGrants {
  // The dot keeps the match to whole segments: 'hr.access' takes out itself and 'hr.access.x', but
  // would spare 'hr.access_x'.
  const isWithout = (key: string) => without.some((root) => key === root || key.startsWith(`${root}.`));
  return on(
    ...accessIndex.order.filter((key) => {
      const { kind, explicit, dormant } = accessIndex.nodes.get(key)!;
      // These screens open with their parent and need no grant. Naming one in `without` therefore
      // takes out only the grants below it; to keep a screen closed this way it has to be
      // `explicit`.
      const isInherited = (kind === 'section' || kind === 'tab') && !explicit;
      // Dormant nodes can't be granted, and an entry for one would count as idle in the tests of
      // these roles.
      return !dormant && !isInherited && !isWithout(key);
    }),
  );
}

/**
 * Shared by the cashier and the receptionist, so a key added here reaches both. The manager must
 * cover it too, or the test that compares the roles fails. Both roles spread this first, and a key
 * they repeat afterwards takes the later value.
 */
const COUNTER = on(
  'reception',
  'reception.grant_visitor',
  'reception.access.manual_access',
  'reception.access.record_payment',
  'reception.access.return_loan',
  'reception.access.clock_in',
  'reception.access.clock_out',
  'loans',
  'loans.active.lend',
  'loans.active.return',
  'members',
  'members.check_in',
  'members.new',
  'members.renew',
  'sales',
  'sales.pos',
  'sales.pos.checkout',
  // Whoever charges has a drawer of their own: a colleague's doesn't reach their computer.
  'sales.day_sales.open_session',
  'sales.day_sales.close_session',
  'sales.day_sales.cut_figures',
  'sales.day_sales.record_payment',
  'sales.day_sales.reprint',
  'sales.lockers.rent',
  'sales.lockers.renew',
  'sales.lockers.manage',
);

/**
 * The first two roles are defined by what they lack, so a new node of the tree goes to them by
 * itself: one that managers must not have needs an entry in their list. The other two name their
 * grants and gain a new action or figure only when it is written here. `as const satisfies` checks
 * the shape and still keeps each `key` as a literal type, which lets a lookup by role key be
 * checked when compiling.
 */
export const BASE_ROLES = [
  {
    key: 'gym_admin',
    name: 'Administrador del gimnasio',
    description: 'Ve y hace todo en el gimnasio.',
    access: profileOf(everythingBut()),
  },
  {
    key: 'branch_manager',
    name: 'Gerente de sucursal',
    description: 'Lleva la sucursal: dinero, personal e inventario. No reparte roles ni cambia sueldos.',
    access: profileOf(
      everythingBut(
        'finance.expenses.threshold',
        'hr.employees.detail.salary_edit',
        'hr.access',
        'settings.branches',
        'settings.branch_config',
        'settings.integrations',
        'settings.access_log',
        'users.detail.access',
      ),
    ),
  },
  {
    key: 'cashier',
    name: 'Cajero',
    description: 'Abre y cierra su caja, cobra y registra las salidas de dinero.',
    access: profileOf({
      ...COUNTER,
      ...on(
        'reception.quick_expense',
        'reception.expenses',
        'reception.expenses.settle',
        'sales.day_sales.petty_cash',
        'sales.day_sales.settle_expense',
      ),
      'members.detail.account.payments': 'mask',
      'sales.day_sales.sale_amounts': 'mask',
    }),
  },
  {
    key: 'receptionist',
    name: 'Recepcionista',
    description: 'Atiende a los socios: registros, renovaciones, clases, citas y ventas en su propia caja.',
    access: profileOf({
      ...COUNTER,
      ...on(
        'dashboard',
        'dashboard.members',
        'reception.expirations.notify',
        'reception.birthdays.greet',
        'reception.alerts_equipment',
        'reception.alerts_equipment.request',
        'members.device',
        'members.detail.edit',
        'members.detail.notify',
        'members.detail.nubo',
        'members.detail.agreements',
        'members.detail.documents.download',
        'members.detail.documents.request',
        'members.new.agreement',
        'classes',
        'classes.group_classes.calendar.enroll',
        'classes.group_classes.calendar.cancel_enrollment',
        'classes.group_classes.calendar.new_client',
        'classes.appointments.new',
        'classes.appointments.new.new_client',
        'classes.appointments.detail.manage',
        'classes.appointments.detail.cancel',
        'classes.appointments.edit',
        'challenges',
        'challenges.detail.redeem',
        'jukebox.queue',
        'jukebox.queue.resolve',
        'jukebox.requests',
        'jukebox.requests.review',
      ),
      'members.detail.account.payments': 'mask',
      'sales.day_sales.sale_amounts': 'mask',
    }),
  },
] as const satisfies readonly BaseRole[];
