/** What the staff of the demo gym may do, as pairs of module and levels. */
import type { PermissionLevel, PermissionModule } from '@/common/access/legacy-permissions';

/**
 * Each string is a run of one-letter levels that `LEVELS` spells out, so 'rcu' means read, create
 * and update. A module that is left out gives no pair at all.
 */
type Held = Partial<Record<PermissionModule, string>>;

export interface DemoRole {
  key: string;
  name: string;
  description: string;
  /** An older role: it has no access profile, only its pairs. */
  legacy?: true;
  /**
   * 'all' stands for the list that the caller hands to `pairsOf`, without its system pairs.
   */
  holds: Held | 'all';
}

/**
 * The key type is plain string, so the compiler doesn't check the letters in `Held`. One without
 * an entry here would end up as a pair like `pos:undefined`.
 */
const LEVELS: Record<string, PermissionLevel> = { r: 'read', c: 'create', u: 'update', d: 'delete', a: 'admin' };

/**
 * The receptionist holds exactly this, and the manager and the cashier spread it first. A key they
 * repeat replaces the whole string instead of adding to it, which is why the manager's loans spell
 * out 'rcud' and not just 'd'.
 */
const reception: Held = {
  dashboard: 'r',
  reception: 'r',
  check_in: 'rcu',
  loans: 'rcu',
  jukebox_requests: 'ru',
  members: 'rcu',
  pos: 'rc',
  transactions: 'r',
  lockers: 'r',
  classes: 'rcu',
  appointments: 'rcu',
};

export const demoRoles: readonly DemoRole[] = [
  { key: 'owner', name: 'Dirección', description: 'Todo el gimnasio', holds: 'all' },
  {
    key: 'manager',
    name: 'Gerencia',
    description: 'Lleva la sucursal: caja, inventario, personal y socios',
    holds: {
      ...reception,
      loans: 'rcud',
      members: 'rcud',
      membership_adjustments: 'rcu',
      pos: 'rcu',
      transactions: 'rcu',
      cash_register: 'rcu',
      cash_cut: 'ra',
      expenses: 'rcu',
      lockers: 'rcuda',
      classes: 'rcud',
      appointments: 'rcud',
      challenges: 'rcu',
      reports: 'r',
      membership_plans: 'rcu',
      employees: 'rcu',
      cash_payroll: 'r',
      promotions: 'rcu',
      inventory: 'rcu',
      inventory_costs: 'r',
      maintenance: 'rcu',
      maintenance_costs: 'r',
    },
  },
  {
    key: 'cashier',
    name: 'Caja',
    description: 'Cobra, abre y cierra su caja',
    holds: { ...reception, cash_register: 'rcu', expenses: 'rcu', cash_payroll: 'r', inventory: 'r' },
  },
  { key: 'receptionist', name: 'Recepción', description: 'Recibe a los socios y los inscribe', holds: reception },
  {
    key: 'trainer',
    name: 'Entrenador',
    description: 'Clases y socios, sin dinero',
    legacy: true,
    holds: { reception: 'r', members: 'r', classes: 'ru', challenges: 'r', maintenance: 'rc' },
  },
];

/**
 * `allPairs` matters only for a role that holds 'all'; the others are built from their own
 * letters. The cashier's `pos: 'rc'` becomes `pos:read` and `pos:create`.
 */
export function pairsOf({ holds }: DemoRole, allPairs: readonly string[]): readonly string[] {
  if (holds === 'all') return allPairs.filter((pair) => !pair.startsWith('system:'));
  return Object.entries(holds).flatMap(([module, levels]) =>
    levels.split('').map((level) => `${module}:${LEVELS[level]}`),
  );
}
