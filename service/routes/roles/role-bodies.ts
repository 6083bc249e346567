/** Reading a role's name and access from a request. */
import { ACCESS_TREE_REVISION } from '@/common/access/access-profile';
import type { AccessGrants } from '@/common/access/effective-access';
import { grantProblems, normalizeGrants, type GrantProblemCode } from '@/common/rules/roles/normalize-grants';
import { ROLE_DESCRIPTION_MAX, ROLE_NAME_MAX, ROLE_NAME_MIN } from '@/common/rules/roles/role-names';
import { isJsonObject } from '@/common/text/json-values';
import { Refusal } from '../../core/errors';
import { requireOnly } from '../../core/fields';

/**
 * The length is measured after trimming, and the trimmed text is what gets returned: "  ab  "
 * counts as 2 characters. The first check that fails ends the reading, so a refusal carries one
 * message.
 */
function readText(property: string, value: unknown, min: number, max: number): string {
  if (typeof value !== 'string') throw new Refusal(400, [`${property} must be a string`]);
  const text = value.trim();
  if (text.length < min) throw new Refusal(400, [`${property} must be longer than or equal to ${min} characters`]);
  if (text.length > max) throw new Refusal(400, [`${property} must be shorter than or equal to ${max} characters`]);
  return text;
}

export const readRoleName = (name: unknown) => readText('name', name, ROLE_NAME_MIN, ROLE_NAME_MAX);

/**
 * A missing or null description becomes an empty text, passes the minimum of 0 and is returned as
 * null. So does one of only spaces, while a number is still refused.
 */
export const readRoleDescription = (description: unknown) =>
  readText('description', description ?? '', 0, ROLE_DESCRIPTION_MAX) || null;

function readObject(property: string, value: unknown): Record<string, unknown> {
  if (!isJsonObject(value)) throw new Refusal(400, [`${property} must be an object`]);
  return value;
}

const PROBLEM_TEXTS: Record<GrantProblemCode, string> = {
  unknown: 'no existe en el árbol de acceso',
  'invalid-value': 'tiene un valor no válido',
  orphan: 'está en una pantalla que el rol no ve',
  'masked-implied': 'no puede ir con asteriscos: otra concesión la muestra',
};

/**
 * The revision is settled before the grants are looked at. Otherwise a desk with another access
 * tree would be told that its keys are invalid, and not that the versions differ.
 */
export function readRoleGrants(access: unknown): AccessGrants {
  const profile = readObject('access', access);
  requireOnly(profile, 'rev', 'grants');
  const { rev } = profile;
  // Both comparisons below are false for NaN, so it has to be stopped here.
  if (typeof rev !== 'number' || !Number.isInteger(rev)) throw new Refusal(400, ['rev must be an integer number']);
  if (rev < ACCESS_TREE_REVISION)
    throw new Refusal(409, 'Actualiza Nubo Desk para editar roles.', { code: 'ARBOL_DE_ACCESO_VIEJO' });
  if (rev > ACCESS_TREE_REVISION)
    throw new Refusal(409, 'El servidor aún no conoce estos permisos. Inténtalo en unos minutos.', {
      code: 'ARBOL_DE_ACCESO_MAS_NUEVO',
    });
  const grants = readObject('grants', profile.grants);
  // All problems are collected before refusing, each with its code and key beside the readable
  // message.
  const problemas = grantProblems(grants).map(({ code, key }) => ({
    code,
    key,
    message: `${key} ${PROBLEM_TEXTS[code]}`,
  }));
  if (problemas.length > 0)
    throw new Refusal(400, 'El perfil de acceso no es válido.', { code: 'PERFIL_DE_ACCESO_INVALIDO', problemas });
  // Reached only by grants without problems.
  return normalizeGrants(grants);
}
