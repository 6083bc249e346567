/** A failed call of the roles API in the user's words. */
import { labelPath } from '@/common/rules/roles/node-labels';
import { ROLE_DESCRIPTION_MAX, ROLE_NAME_MAX, ROLE_NAME_MIN } from '@/common/rules/roles/role-names';
import { pairLabel } from '../model/labels';
import type { RoleFailure } from './role-access-client';

/**
 * Each branch of `describeSaveFailure` returns this whole shape, so a caller can show it without
 * checking for absent fields.
 */
export interface SaveFailureText {
  title: string;
  message: string;
  /** The lines of a list under the message. */
  items: readonly string[];
  /** The save may have happened. */
  uncertain: boolean;
}

/**
 * Counts the failure as certain. The one case that isn't spreads this result and overrides
 * `uncertain`.
 */
export const failureText = (title: string, message: string, items: readonly string[] = []): SaveFailureText => ({
  title,
  message,
  items,
  uncertain: false,
});

const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** The answer is not validated, so any field of an entry may be missing or of another type. */
function textIn(entry: unknown, field: string): string {
  // The cast is for the compiler only. At run time `?.` covers null and undefined, and a field
  // read from a number or string just gives undefined, which becomes ''.
  const value = (entry as Record<string, unknown> | null)?.[field];
  return typeof value === 'string' ? value : '';
}

/**
 * A value outside this map leaves the line without its parenthesis.
 */
const MISSING_WANTS_TEXTS = new Map([
  ['open', 'abrirla'],
  ['allowed', 'hacerlo'],
  ['show', 'ver la cifra'],
  ['mask', 'ver la cifra con *****'],
]);

/**
 * Prefers the path that the server sends, then the label of the key, then a generic word. `||` is
 * needed because `textIn` gives '' for an absent field. With key `finance.cash_cut` and wants
 * 'open' the line is «Gestión Financiera › Corte de Caja (abrirla)».
 */
function missingAccessText(entry: unknown): string {
  const what = textIn(entry, 'path') || labelPath(textIn(entry, 'key')) || 'un permiso';
  const wants = MISSING_WANTS_TEXTS.get(textIn(entry, 'wants'));
  return wants ? `${what} (${wants})` : what;
}

/**
 * An empty entry has neither code nor message, so it reaches the default case and becomes «Un
 * permiso».
 */
function issueText(problem: unknown): string {
  const key = textIn(problem, 'key');
  const what = key ? `«${labelPath(key)}»` : 'Un permiso';
  switch (textIn(problem, 'code')) {
    case 'orphan':
      return `${what}: el rol no ve la pantalla donde está.`;
    case 'unknown':
      // Shows the raw key, as a permission that this version doesn't know has no label to show.
      return `«${key}» ya no existe en esta versión de los permisos.`;
    case 'masked-implied':
      return `${what} no puede ir con asteriscos: la incluye otra pantalla que el rol ve.`;
    case 'invalid-value':
      return `${what}: valor no válido.`;
    default:
      return textIn(problem, 'message') || what;
  }
}

/**
 * The starts are in lower case because the sentence is lowered before the comparison. They stop
 * before the limit, so the number shown comes from the constants here and not from the server's
 * sentence.
 */
const ROLE_VALIDATION_TEXTS = [
  ['name must be longer than or equal to', `El nombre del rol debe tener al menos ${ROLE_NAME_MIN} letras.`],
  ['name must be shorter than or equal to', `El nombre del rol no puede pasar de ${ROLE_NAME_MAX} caracteres.`],
  ['name must be a string', 'El nombre del rol no es válido.'],
  [
    'description must be shorter than or equal to',
    `La descripción no puede pasar de ${ROLE_DESCRIPTION_MAX} caracteres.`,
  ],
  ['description must be a string', 'La descripción no es válida.'],
] as const;

/**
 * A list is taken entry by entry; a single string is cut at each full stop followed by a space,
 * which drops that stop. So 'name must be a string. otra cosa' gives two sentences, of which the
 * first is translated and the second kept.
 */
function translateValidationMessage({ body, message }: RoleFailure): string {
  const sentences = Array.isArray(body?.message) ? body.message.map(String) : message.split(/\.\s+/);
  return sentences
    .map((sentence) => sentence.trim())
    .filter(Boolean)
    .map(
      (sentence) => ROLE_VALIDATION_TEXTS.find(([start]) => sentence.toLowerCase().startsWith(start))?.[1] ?? sentence,
    )
    .join(' ');
}

const RENAME_FAILED = 'No se pudo cambiar el nombre del rol';

/** `meta`: the failed call was the change of name and description. The order of the cases matters. */
export function describeSaveFailure(failure: RoleFailure, { meta = false } = {}): SaveFailureText {
  const { status, code, message, body } = failure;
  // Comes before the `meta` cases: a repeated name can also answer a rename, and the next line
  // would take it for a system role.
  if (status === 409 && code === 'NOMBRE_DE_ROL_REPETIDO')
    return failureText('Ese nombre ya lo tiene otro rol', message || 'Elige otro nombre para este rol.');
  // Takes every other 409 of a rename, so the version cases further down apply only to saves of
  // the grants.
  if (meta && status === 409) return failureText('Este rol no se puede cambiar', 'Es un rol de sistema de Nubo Desk.');
  // Here a 400 is about the name or description, whatever its code, so it must not reach the case
  // for a rejected profile.
  if (meta && status === 400) return failureText(RENAME_FAILED, translateValidationMessage(failure));
  // Must precede the null check: a blocked write has no status either, but it certainly saved
  // nothing.
  if (code === 'PREVIEW_WRITE_BLOCKED') return failureText('Estás en «Ver como»', message);
  // No status, or one of 500 and above, leaves the outcome open, whatever code the body carries.
  // The advice is to look before retrying, since a new role could otherwise be created twice.
  if (status === null || status >= 500) {
    const advice = 'Puede que el rol sí se haya guardado. Revisa la lista de roles antes de volver a intentarlo.';
    return { ...failureText('No hubo respuesta del servidor', advice), uncertain: true };
  }
  if (status === 409 && code === 'ARBOL_DE_ACCESO_VIEJO')
    return failureText(
      'Esta versión de Nubo Desk ya no puede guardar roles',
      message || 'Actualiza Nubo Desk para editar roles.',
    );
  if (status === 409 && code === 'ARBOL_DE_ACCESO_MAS_NUEVO')
    return failureText('El servidor se está actualizando', message);
  // The two lists treat odd entries differently: in `faltantes` each still gives a line, at least
  // «un permiso», while in `permisos` whatever isn't a string is dropped.
  if (status === 403 && code === 'ACCESO_QUE_NO_TIENES')
    return failureText(
      'No puedes dar lo que tú no tienes',
      'Quita esto del rol, o pide a un administrador que lo tenga que haga el cambio:',
      [
        ...listIn(body?.faltantes).map(missingAccessText),
        ...listIn(body?.permisos).flatMap((pair) => (typeof pair === 'string' ? `Permiso «${pairLabel(pair)}»` : [])),
      ],
    );
  // Has to follow the case above, which would otherwise lose its list to this general text.
  if (status === 403) return failureText('No puedes editar este rol', message);
  // Only saves of the grants get here, as a rename with status 400 has already returned.
  if (status === 400 && code === 'PERFIL_DE_ACCESO_INVALIDO')
    return failureText(
      'El servidor no aceptó este perfil',
      'Es un error de Nubo Desk, no tuyo: recarga el rol y vuelve a intentarlo. Lo que rechazó:',
      listIn(body?.problemas).map(issueText),
    );
  if (status === 404) return failureText('Este rol ya no existe', 'Alguien lo eliminó mientras lo editabas.');
  // What is left includes a 429, a 409 without a known code and a 400 that isn't about the
  // profile. Only the 400 is translated, as its message holds validation sentences.
  return failureText(
    meta ? RENAME_FAILED : 'No se pudo guardar el rol',
    status === 400 ? translateValidationMessage(failure) : message,
  );
}
