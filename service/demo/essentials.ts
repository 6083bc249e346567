/** The gym, its branches, its roles and the accounts to sign in with: the least that a desk needs. */
import { hashSync } from 'bcryptjs';
import { BASE_ROLES } from '@/common/access/base-roles';
import { PERMISSION_LEVELS, PERMISSION_MODULE_LABELS, PERMISSION_MODULES } from '@/common/access/legacy-permissions';
import { evaluateAccess } from '@/common/access/session-access';
import {
  branches,
  branchNotificationRecipients,
  gymConfigurations,
  gyms,
  memberFolios,
  salesFolios,
  taxRates,
} from '@main/powersync/tables/gym.tables';
import {
  permissions,
  rolePermissions,
  roles,
  userCredentials,
  userRoles,
  users,
} from '@main/powersync/tables/users.tables';
import { HASH_ROUNDS } from '../core/passwords';
import { addBranding } from './branding';
import type { DemoBuilder } from './builder';
import type { BranchKey } from './opening-hours';

/**
 * Shared by all the demo accounts, so one hash serves them all.
 */
export const DEMO_PASSWORD = 'animo2024';

/** The key of each account's role. */
const ROLE_KEYS = {
  owner: 'gym_admin',
  manager: 'branch_manager',
  cashier: 'cashier',
  receptionist: 'receptionist',
  trainer: 'trainer',
  support: 'super_admin',
} as const;

/**
 * The role here is a key of ROLE_KEYS, not the key stored in the roles table: 'owner' leads to
 * 'gym_admin'.
 */
interface Account {
  email: string;
  name: string;
  lastName: string;
  gender: 'MALE' | 'FEMALE';
  role: keyof typeof ROLE_KEYS;
  branch: BranchKey;
}

/**
 * The order is part of the contract. readEssentials pairs these entries by position with the
 * oldest user rows, so moving one, or adding one anywhere but at the end, would give existing gyms
 * the wrong id for an e-mail. Other demo steps look accounts up by these exact e-mails, so
 * changing one breaks those lookups.
 */
export const demoAccounts: readonly Account[] = [
  {
    email: 'direccion@animo.example',
    name: 'Lucía',
    lastName: 'Arriaga Montes',
    gender: 'FEMALE',
    role: 'owner',
    branch: 'centro',
  },
  {
    email: 'gerencia@animo.example',
    name: 'Héctor',
    lastName: 'Olvera Ruiz',
    gender: 'MALE',
    role: 'manager',
    branch: 'centro',
  },
  {
    email: 'caja@animo.example',
    name: 'Mariana',
    lastName: 'Soto Ledesma',
    gender: 'FEMALE',
    role: 'cashier',
    branch: 'centro',
  },
  {
    email: 'recepcion@animo.example',
    name: 'Diego',
    lastName: 'Peñaloza Cruz',
    gender: 'MALE',
    role: 'receptionist',
    branch: 'centro',
  },
  {
    email: 'juriquilla@animo.example',
    name: 'Paola',
    lastName: 'Guerrero Trejo',
    gender: 'FEMALE',
    role: 'cashier',
    branch: 'juriquilla',
  },
  {
    email: 'entrenador@animo.example',
    name: 'Iván',
    lastName: 'Camacho Vega',
    gender: 'MALE',
    role: 'trainer',
    branch: 'centro',
  },
  {
    email: 'soporte@animo.example',
    name: 'Soporte',
    lastName: 'Nubo',
    gender: 'FEMALE',
    role: 'support',
    branch: 'centro',
  },
];

/**
 * The ids that the other demo steps need to link their rows. Accounts and roles are plain string
 * maps, so a misspelt key is not caught by its type and yields undefined.
 */
export interface Essentials {
  branchIds: Record<BranchKey, string>;
  /** Ids of the accounts by e-mail. */
  accounts: Record<string, string>;
  /** Ids of the roles by key. */
  roleIds: Record<string, string>;
}

/**
 * Adds the centre first and Juriquilla second; readEssentials later tells them apart by that order
 * alone.
 */
function addBranches(demo: DemoBuilder): Essentials['branchIds'] {
  const opened = demo.at(demo.daysAgo(6 * 365), '10:00');
  const common = {
    created_at: opened,
    annual_maintenance_amount: 350,
    expiration_warning_days: 7,
    topup_commission_rate: 4,
  };
  const centro = demo.add(branches, {
    ...common,
    name: 'Ánimo Centro',
    address: 'Av. Corregidora Norte 214, Centro, 76000 Santiago de Querétaro, Qro.',
    phone: '4420140987',
    email: 'centro@animo.example',
    schedule: 'Abierto las 24 horas, todos los días',
    inscription_amount: 400,
    max_occupancy: 140,
    visit_price: 90,
  });
  // The created_at below must stay after the spread to replace the shared one. It is six hours
  // later on the same day, which makes the centre the older branch.
  const juriquilla = demo.add(branches, {
    ...common,
    // Some screens default to the oldest branch.
    created_at: demo.at(demo.daysAgo(6 * 365), '16:00'),
    name: 'Ánimo Juriquilla',
    address: 'Blvd. Villas del Mesón 56, Juriquilla, 76226 Santiago de Querétaro, Qro.',
    phone: '4420345610',
    email: 'juriquilla@animo.example',
    schedule: 'Lunes a viernes 6:00 a 22:00 · Sábado 8:00 a 16:00 · Domingo cerrado',
    inscription_amount: 500,
    max_occupancy: 90,
    visit_price: 120,
  });
  const year = Number(demo.today.slice(0, 4));
  // Each branch gets its own folio rows and prefix, so sales and members are numbered per branch.
  for (const [branch_id, prefix] of [
    [centro, 'QRO'],
    [juriquilla, 'JUR'],
  ] as const) {
    demo.add(salesFolios, { branch_id, prefix });
    demo.add(memberFolios, { branch_id, prefix, year });
    demo.add(branchNotificationRecipients, {
      branch_id,
      email: 'direccion@animo.example',
      name: 'Lucía Arriaga',
      report_types: '["CASH_CUT","ACCESS_ALERT"]',
      created_at: opened,
    });
  }
  return { centro, juriquilla };
}

/** A legacy role of this gym: it has permission pairs and no access profile. */
const TRAINER_PAIRS = ['reception:read', 'members:read', 'classes:read', 'classes:update', 'challenges:read'];

/**
 * Creates the permissions before the roles, because a grant stores the id of its permission. The
 * map is keyed by pairs such as 'members:read', the same form that TRAINER_PAIRS uses.
 */
function addRoles(demo: DemoBuilder): Essentials['roleIds'] {
  const permissionIds = new Map<string, string>();
  for (const module of PERMISSION_MODULES)
    for (const access_level of PERMISSION_LEVELS)
      permissionIds.set(
        `${module}:${access_level}`,
        demo.add(permissions, { module, access_level, description: PERMISSION_MODULE_LABELS[module] }),
      );
  // A pair must combine a known module with a known level; for any other the map returns undefined
  // and the grant would have no permission id. Module and level are also written on the row
  // itself.
  const grant = (role_id: string, gym_id: string | null, pairs: Iterable<string>) => {
    for (const pair of pairs) {
      const [module, access_level] = pair.split(':');
      demo.add(rolePermissions, { role_id, gym_id, permission_id: permissionIds.get(pair), module, access_level });
    }
  };
  // Marks the roles that belong to no gym and are flagged as system roles. They are granted no
  // pairs here.
  const system = { gym_id: null, is_system_role: true };
  const ids: Record<string, string> = {
    super_admin: demo.add(roles, { ...system, key: 'super_admin', name: 'Super Admin' }),
    member: demo.add(roles, { ...system, key: 'member', name: 'Socio' }),
    provider: demo.add(roles, { ...system, key: 'provider', name: 'Proveedor' }),
  };
  // The access profile is stored as JSON on the role, and the pairs compiled from the same grants
  // are stored as rows, so both forms agree.
  for (const { key, name, description, access } of BASE_ROLES) {
    ids[key] = demo.add(roles, { gym_id: null, key, name, description, access: JSON.stringify(access) });
    grant(ids[key], null, evaluateAccess(access.grants).compiled);
  }
  // Names no gym_id, where the roles above set null, and its pairs are granted under this gym's
  // id.
  ids.trainer = demo.add(roles, { key: 'trainer', name: 'Entrenador', description: 'Clases y socios, sin dinero' });
  grant(ids.trainer, demo.gymId, TRAINER_PAIRS);
  return ids;
}

/**
 * Builds from the ground up: gym, branches, roles, then accounts, since each user row needs a
 * branch id and each user role needs a role id.
 */
export function addEssentials(demo: DemoBuilder): Essentials {
  // The id is demo.gymId itself, because that is the id the gym's other rows refer to.
  demo.store.insert(gyms, {
    id: demo.gymId,
    name: 'Gimnasio Ánimo',
    address: 'Av. Corregidora Norte 214, Centro, 76000 Santiago de Querétaro, Qro.',
    phone: '4420140987',
    email: 'hola@animo.example',
    schedule: 'Abierto las 24 horas, todos los días',
    created_at: demo.at(demo.daysAgo(6 * 365), '10:00'),
  });
  demo.add(gymConfigurations, { loyalty_program_enabled: true });
  // The rate is a fraction, so 0.16 is the 16 % of the name.
  demo.add(taxRates, {
    name: 'IVA 16 %',
    tax_type: 'VAT',
    rate: 0.16,
    is_default: true,
    confirmed_at: demo.at(demo.daysAgo(900), '12:00'),
    created_at: demo.at(demo.daysAgo(900), '12:00'),
  });
  const branchIds = addBranches(demo);
  addBranding(demo, Object.values(branchIds));
  const roleIds = addRoles(demo);
  // Computed once, outside the loop, because bcrypt is slow by design and the password is the same
  // for every account.
  const password_hash = hashSync(DEMO_PASSWORD, HASH_ROUNDS);
  const accounts: Essentials['accounts'] = {};
  for (const { email, name, lastName, gender, role, branch } of demoAccounts) {
    // The assignment inside the expression files the new id under the e-mail and keeps it for the
    // two rows that follow.
    const user_id = (accounts[email] = demo.add(users, {
      name,
      last_name: lastName,
      email,
      gender,
      phone: demo.phone(),
      branch_id: branchIds[branch],
      password_hash: '',
    }));
    demo.add(userCredentials, { user_id, password_hash });
    // Two lookups: 'manager' becomes 'branch_manager', which then gives the role's id. Every value
    // in ROLE_KEYS therefore needs a role created by addRoles.
    demo.add(userRoles, { user_id, role_id: roleIds[ROLE_KEYS[role]], is_primary: true });
  }
  return { branchIds, accounts, roleIds };
}

/** What `addEssentials` returned for an existing gym. Rows are found by their order, since users can rename them. */
export function readEssentials({ store }: DemoBuilder): Essentials {
  // SQLite normally gives a new row a higher rowid, so this order is the order of insertion and
  // the limit keeps only the first rows. The table name comes from the table definitions, as a
  // placeholder cannot stand for one.
  const idsOf = (table: string, count: number) =>
    store.all<{ id: string }>(`SELECT id FROM "${table}" ORDER BY rowid LIMIT ?`, count).map(({ id }) => id);
  // Relies on addBranches having inserted the centre before Juriquilla.
  const [centro, juriquilla] = idsOf(branches.name, 2);
  // Users added after the demo accounts fall beyond this limit.
  const userIds = idsOf(users.name, demoAccounts.length);
  // Accounts are matched by position, so a user whose e-mail was changed still appears under the
  // original one. Roles are read by their key, which also picks up roles added since.
  return {
    branchIds: { centro: centro!, juriquilla: juriquilla! },
    accounts: Object.fromEntries(demoAccounts.map(({ email }, index) => [email, userIds[index]!])),
    roleIds: Object.fromEntries(store.all(`SELECT key, id FROM "${roles.name}"`).map(({ key, id }) => [key, id])),
  };
}

/**
 * Any id other than Juriquilla's counts as the centre, including null.
 */
export const branchKeyOf = ({ branchIds }: Essentials, id: string | null): BranchKey =>
  id === branchIds.juriquilla ? 'juriquilla' : 'centro';
