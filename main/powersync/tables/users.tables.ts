/** People who are known to the gym, and what their roles let them do. */

import {
  boolean,
  day,
  gymReference,
  index,
  integer,
  json,
  many,
  one,
  reference,
  stampedTable,
  syncedTable,
  text,
  uniqueConstraint,
} from './define-table';
import { GENDERS, PERMISSION_LEVELS } from './enums';

export const users = syncedTable({
  name: 'USERS',
  writtenBy: 'desk',
  columns: {
    name: text({ notNull: true, maxLength: 50 }),
    last_name: text({ maxLength: 100 }),
    // Members may have none.
    email: text({ maxLength: 100, unique: true }),
    phone: text({ maxLength: 20 }),
    birth_date: day(),
    gender: text({ values: GENDERS }),
    address: text(),
    colony_id: reference('COLONIES', 'no action'),
    // A placeholder on rows made here: the hashes that count are in `USER_CREDENTIALS`.
    password_hash: text({ notNull: true, maxLength: 255, serverOwned: 'provisional' }),
    profile_picture_url: text({ maxLength: 255 }),
    gym_id: text(),
    branch_id: text(),
    level: integer({ notNull: true, default: 1, serverOwned: true }),
    total_xp_points: integer({ notNull: true, default: 0, serverOwned: true }),
    is_active: boolean({ notNull: true, default: true }),
    must_change_password: boolean({ notNull: true, default: false, serverOwned: true }),
  },
  indexes: [
    // Holds all that a search of people compares, so that it doesn't open every row.
    index('users_search_idx', 'name', 'last_name', 'email', 'phone'),
    index('users_email_idx', 'email'),
    index('users_colony_idx', 'colony_id'),
    index('users_gym_idx', 'gym_id'),
    index('users_branch_idx', 'branch_id'),
    index('users_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    colony: one('COLONIES', 'colony_id'),
    employee: one('EMPLOYEES', 'id', 'user_id'),
    member: one('members', 'id', 'user_id'),
  },
});

/** Reaches only the user's own computers: whoever never signed in here online has no row and can't sign in offline. */
export const userCredentials = stampedTable({
  name: 'USER_CREDENTIALS',
  writtenBy: 'server',
  columns: {
    user_id: reference('USERS', 'no action', { notNull: true }),
    password_hash: text({ notNull: true, maxLength: 255 }),
  },
  indexes: [index('user_credentials_user_idx', 'user_id')],
  relations: {
    user: one('USERS', 'user_id'),
  },
});

export const roles = syncedTable({
  name: 'ROLES',
  writtenBy: 'server',
  columns: {
    // Unique within a gym.
    key: text({ notNull: true, maxLength: 50 }),
    name: text({ notNull: true, maxLength: 100 }),
    description: text(),
    // NULL: a system role.
    gym_id: gymReference,
    is_system_role: boolean({ notNull: true, default: false }),
    is_active: boolean({ notNull: true, default: true }),
    // NULL: an older role, whose access is read from `role_permissions`.
    access: json(),
  },
  indexes: [
    index('roles_key_idx', 'key'),
    index('roles_name_idx', 'name'),
    index('roles_gym_idx', 'gym_id'),
    index('roles_is_active_idx', 'is_active'),
    index('roles_is_system_role_idx', 'is_system_role'),
    uniqueConstraint('roles_key_gym_unique', 'key', 'gym_id'),
    index('roles_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    gym: one('GYMS', 'gym_id'),
    rolePermissions: many('role_permissions'),
  },
});

export const permissions = syncedTable({
  name: 'PERMISSIONS',
  writtenBy: 'server',
  columns: {
    module: text({ notNull: true, maxLength: 50 }),
    access_level: text({ notNull: true, values: PERMISSION_LEVELS }),
    description: text(),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    index('permissions_module_idx', 'module'),
    index('permissions_access_level_idx', 'access_level'),
    uniqueConstraint('permissions_module_access_unique', 'module', 'access_level'),
    index('permissions_deleted_at_idx', 'deleted_at'),
  ],
});

/** Repeats the module and level of the permission, so that a check needs no join. */
export const rolePermissions = syncedTable({
  name: 'role_permissions',
  writtenBy: 'server',
  columns: {
    role_id: reference('ROLES', 'cascade', { notNull: true }),
    permission_id: reference('PERMISSIONS', 'cascade', { notNull: true }),
    gym_id: gymReference,
    module: text(),
    access_level: text(),
    is_active: boolean({ notNull: true, default: true }),
  },
  indexes: [
    uniqueConstraint('role_permissions_unique', 'role_id', 'permission_id'),
    index('role_permissions_role_idx', 'role_id'),
    index('role_permissions_permission_idx', 'permission_id'),
    index('role_permissions_gym_idx', 'gym_id'),
    index('role_permissions_deleted_at_idx', 'deleted_at'),
  ],
  relations: {
    role: one('ROLES', 'role_id'),
    permission: one('PERMISSIONS', 'permission_id'),
    gym: one('GYMS', 'gym_id'),
  },
});

export const userRoles = syncedTable({
  name: 'user_roles',
  writtenBy: 'server',
  columns: {
    user_id: reference('USERS', 'cascade', { notNull: true }),
    role_id: reference('ROLES', 'cascade', { notNull: true }),
    gym_id: reference('GYMS', 'set null'),
    is_primary: boolean({ notNull: true, default: false }),
  },
  indexes: [
    index('user_roles_user_idx', 'user_id'),
    index('user_roles_role_idx', 'role_id'),
    index('user_roles_gym_idx', 'gym_id'),
    index('user_roles_deleted_at_idx', 'deleted_at'),
  ],
});
