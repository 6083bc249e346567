/** Signs a person in without internet, by the credential that this computer holds of whoever signed in here before. */
import { createHash } from 'node:crypto';
import { SignJWT } from 'jose';
import type { OfflineSession } from '@main/bridge/types/user.types';
import { KEPT_CREDENTIALS } from './kept-credentials';
import { replicaGetAll } from './local-replica';

/** This computer holds no credential for that address: no answer at all, so that the online failure stands. */
export const LOCAL_AUTH_SIN_CREDENCIAL = 'LOCAL_AUTH_SIN_CREDENCIAL';

export interface OfflineSignInSettings {
  /** Signs the local session's token; without one there is no offline sign-in. */
  tokenKey: string | undefined;
  /** Address of the suppliers' portal. */
  supplierPortal: string;
}

interface CredentialRow {
  id: string;
  email: string;
  password_hash: string | null;
  name: string;
  last_name: string;
  is_active: number;
  must_change_password: number | null;
  gym_id: string | null;
  branch_id: string | null;
  role_id: string | null;
  is_super_admin: number;
  solo_proveedor: number;
}

const ACTIVE_ROLES = `FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id AND r.is_active = 1 AND r.deleted_at IS NULL
  WHERE ur.user_id = u.id AND ur.deleted_at IS NULL`;

/** Of several administrators only the server knows whom it still admits after a dismissal. */
const IS_DISMISSED = `EXISTS (SELECT 1 FROM "EMPLOYEES" e
    WHERE e.user_id = u.id AND +e.is_active = 0 AND +e.deleted_at IS NULL)
  AND NOT EXISTS (SELECT 1 ${ACTIVE_ROLES} AND r.key = 'gym_admin')`;

/** Of everybody who may sign in here, the last one first: few people, however many members the gym has. */
const CREDENTIALS = `
  SELECT u.id, u.email, c.password_hash, u.name, u.last_name, u.is_active, u.must_change_password, u.gym_id, u.branch_id,
    (SELECT role_id FROM user_roles WHERE user_id = u.id AND is_primary = 1 AND deleted_at IS NULL) AS role_id,
    EXISTS (SELECT 1 ${ACTIVE_ROLES} AND r.key = 'super_admin') AS is_super_admin,
    EXISTS (SELECT 1 ${ACTIVE_ROLES})
      AND NOT EXISTS (SELECT 1 ${ACTIVE_ROLES} AND r.key IS NOT 'provider') AS solo_proveedor
  FROM "USERS" u JOIN (
    SELECT user_id, password_hash, NULL AS kept_as FROM "USER_CREDENTIALS" WHERE deleted_at IS NULL
    UNION ALL SELECT id, data, rowid FROM ${KEPT_CREDENTIALS} k
      WHERE NOT EXISTS (SELECT 1 FROM "USER_CREDENTIALS" WHERE user_id = k.id)
  ) c ON c.user_id = u.id
  WHERE +u.email > '' AND +u.deleted_at IS NULL AND +u.is_active = 1 AND NOT (${IS_DISMISSED})
  ORDER BY c.kept_as DESC NULLS FIRST`;

/** The server takes an address in any case. SQLite would fold only the letters from A to Z. */
const comparable = (email: string) => email.trim().toLowerCase();

/** Of two accounts with one address only the last one here counts, so that no former password holds beside the present one. */
async function findCredential(email: string): Promise<CredentialRow | undefined> {
  const known = await replicaGetAll<CredentialRow>(CREDENTIALS);
  return known.find((row) => comparable(row.email) === comparable(email));
}

/** Knows bcrypt hashes and the older form: SHA-256 of password and suffix, a colon, the suffix. */
async function verifyStoredPassword(password: string, stored: string): Promise<boolean> {
  try {
    if (stored.startsWith('$2')) {
      const { default: bcrypt } = await import('bcryptjs');
      return await bcrypt.compare(password, stored);
    }
    const [digest, suffix] = stored.split(':');
    return createHash('sha256').update(`${password}${suffix}`).digest('hex') === digest;
  } catch (error) {
    console.error('Password verification error:', error);
    return false;
  }
}

export async function authenticateOffline(
  email: string,
  password: string,
  { tokenKey, supplierPortal }: OfflineSignInSettings,
): Promise<OfflineSession> {
  const found = await findCredential(email);
  if (!found?.password_hash)
    throw Object.assign(new Error('Este equipo no tiene tu credencial guardada'), { code: LOCAL_AUTH_SIN_CREDENCIAL });
  if (!(await verifyStoredPassword(password, found.password_hash))) throw new Error('Email o contraseña incorrectos');
  if (found.solo_proveedor)
    throw new Error(`Tu acceso es al portal de proveedores. Entra desde ${supplierPortal} con este mismo correo.`);
  if (!tokenKey) throw new Error('El re-login sin conexión está desactivado: falta OFFLINE_TOKEN_KEY en el entorno.');

  // No audience: by that the interface tells a local session from the server's.
  const token = await new SignJWT({
    user_id: found.id,
    sub: found.id,
    email: found.email,
    gym_id: found.gym_id,
    branch_id: found.branch_id,
    is_super_admin: found.is_super_admin === 1,
    ...(found.role_id && { roleId: found.role_id }),
  })
    .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
    .setIssuedAt()
    .setExpirationTime('24h')
    .sign(new TextEncoder().encode(tokenKey));
  return {
    user: {
      id: found.id,
      email: found.email,
      name: found.name,
      lastName: found.last_name,
      isActive: found.is_active === 1,
      mustChangePassword: found.must_change_password === 1,
    },
    token,
  };
}
