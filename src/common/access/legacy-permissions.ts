/** The older permissions: pairs of a module and a level. The server's endpoints still check them behind every screen. */

export const PERMISSION_MODULE_LABELS = {
  dashboard: 'Dashboard',
  reception: 'Recepción',
  check_in: 'Registro de Asistencia',
  loans: 'Préstamos',
  jukebox_requests: 'Rockola · Propuestas y rondas',
  jukebox_official_list: 'Rockola · Lista oficial',
  jukebox_queue: 'Rockola · Cola',
  jukebox_settings: 'Rockola · Ajustes',
  members: 'Socios',
  member_history: 'Historial de Socios',
  membership_adjustments: 'Ajustes de Vigencia',
  pos: 'Punto de Venta',
  transactions: 'Transacciones',
  cash_register: 'Caja Registradora',
  expenses: 'Gastos',
  lockers: 'Casilleros',
  classes: 'Clases',
  appointments: 'Citas',
  challenges: 'Retos',
  reports: 'Reportes',
  cash_cut: 'Corte de Caja',
  membership_plans: 'Planes de Membresía',
  employees: 'Empleados',
  payroll: 'Nómina',
  cash_payroll: 'Sueldos pagables desde caja',
  roles: 'Roles y Permisos',
  promotions: 'Promociones',
  inventory: 'Inventario',
  maintenance: 'Mantenimiento de Equipos',
  inventory_costs: 'Costos de inventario y compras',
  maintenance_costs: 'Costos de mantenimiento',
  settings: 'Configuración',
  access_log: 'Bitácora de accesos',
  system: 'Sistema',
} as const;

export type PermissionModule = keyof typeof PERMISSION_MODULE_LABELS;

export const PERMISSION_MODULES = Object.keys(PERMISSION_MODULE_LABELS) as PermissionModule[];

export const PERMISSION_LEVELS = ['read', 'create', 'update', 'delete', 'admin'] as const;

export type PermissionLevel = (typeof PERMISSION_LEVELS)[number];

/** One permission that a user holds through a role. */
export interface PermissionPair {
  module: PermissionModule;
  accessLevel: PermissionLevel;
  description: string | null;
}

/** A pair written as text, "members:read": the form in which tree, profiles and session compare pairs. */
export type PairText = `${PermissionModule}:${PermissionLevel}`;

/** The pairs that let money travel to a user's computer. */
export const MONEY_PAIRS: ReadonlySet<string> = new Set<PairText>([
  'cash_cut:read',
  'cash_payroll:read',
  'expenses:update',
  'inventory_costs:read',
  'maintenance_costs:read',
  'payroll:read',
]);

/** Pairs that no node carries: nothing asks for them, or only a super administrator holds them. */
export const NOTED_LEGACY_PAIRS: ReadonlySet<string> = new Set<PairText>([
  'system:read',
  'system:create',
  'system:update',
  'system:delete',
  'system:admin',
  'appointments:admin',
  'cash_cut:create',
  'cash_cut:update',
  'cash_cut:delete',
  'cash_register:read',
  'check_in:delete',
  'check_in:admin',
  'classes:admin',
  'loans:admin',
  'maintenance:admin',
  'member_history:read',
  'membership_plans:admin',
  'transactions:admin',
]);
