/** What the server knows about the person of a row, and what the review says about it. */
import type { MemberReference, RowClassification } from '@/common/rules/membership/member-import';
import { MEMBER_IMPORT_MESSAGES as MESSAGES } from '@/common/rules/membership/member-import-messages';
import type { MEMBER_IMPORT_COLUMNS } from '../templates/member-columns';

/**
 * Taken from the template's columns, so a problem can only point at a field that exists there.
 */
export type MemberColumnKey = keyof typeof MEMBER_IMPORT_COLUMNS;

export interface MemberRowProblem {
  field: MemberColumnKey;
  message: string;
  /** An error keeps the row out of the import. */
  type: 'error' | 'warning';
  /**
   * Tells kinds of refusal apart without reading the message. The warnings made here carry none.
   */
  codigo?: string;
}

/** Appended to a message. Nobody looks up the number of a member who left. */
function memberReference(member: MemberReference | null | undefined): string {
  // An empty text rather than null, so that callers can append it unconditionally.
  if (!member || member.deBaja) return '';
  // Number and name may each be missing: both give " (socio 12 · ANA RUIZ)", the name alone " (ANA
  // RUIZ)", and neither gives nothing.
  const parts = [member.memberNumber && `socio ${member.memberNumber}`, member.nombre].filter(Boolean);
  return parts.length > 0 ? ` (${parts.join(' · ')})` : '';
}

/**
 * Keyed by the server's reason for leaving out a row that was imported before. The key type admits
 * null and undefined so that a missing reason can be looked up as it is.
 */
const OMISSION_TEXTS = new Map<string | null | undefined, string>([
  ['already-imported', MESSAGES.YA_IMPORTADA_SE_OMITIRA],
  ['has-membership', MESSAGES.YA_IMPORTADA_CON_MEMBRESIA],
  ['membership-removed', MESSAGES.YA_IMPORTADA_RETIRADA],
  ['member-removed', MESSAGES.YA_IMPORTADA_DE_BAJA],
  ['already-member', MESSAGES.YA_IMPORTADA_Y_VOLVIO],
  ['account-removed', MESSAGES.YA_IMPORTADA_SIN_CUENTA],
  ['alive-without-account', MESSAGES.YA_IMPORTADA_VIVO_SIN_CUENTA],
]);

/**
 * A row that will be completed says so, whatever reason came with it. A reason that isn't in the
 * map gets a general text instead of failing.
 */
const omissionText = ({ seCompletara, motivoDeOmision }: RowClassification): string =>
  seCompletara
    ? MESSAGES.YA_IMPORTADA_A_MEDIAS
    : (OMISSION_TEXTS.get(motivoDeOmision) ?? 'el servidor decidirá al importarla');

/** The row's person can't be imported. */
const refusal = (field: MemberColumnKey, codigo: string, message: string): MemberRowProblem => ({
  field,
  message,
  type: 'error',
  codigo,
});

/**
 * At most one problem for each state. Those made by `refusal` are errors and keep the row out;
 * "importada" and "desconocida" only warn. A state without a case, such as "nueva", has nothing to
 * report.
 */
function problemOfState(classification: RowClassification): MemberRowProblem | null {
  const person = memberReference(classification.socio);
  switch (classification.estado) {
    case 'importada': {
      // The person stands between the two halves: "Ya se importó antes (socio 12 · ANA RUIZ): "
      // and then what will happen to the row.
      const message = `${MESSAGES.YA_IMPORTADA}${person}: ${omissionText(classification)}`;
      return { field: 'email', type: 'warning', message };
    }
    case 'socio':
      return refusal('email', 'correo-de-socio', MESSAGES.EMAIL_DUPLICATE_DB + person);
    // Not among the duplicates that are removed together: the person isn't in the gym.
    case 'correo-de-otro':
      return refusal('email', 'correo-de-otro', MESSAGES.EMAIL_DE_OTRO_SOCIO + person);
    case 'usuario':
      return refusal('email', 'correo-de-usuario', MESSAGES.EMAIL_DE_USUARIO);
    case 'cuenta-eliminada':
      return refusal('email', 'correo-de-cuenta-eliminada', MESSAGES.EMAIL_DE_CUENTA_ELIMINADA);
    case 'posible-duplicado':
      return refusal('nombre', 'posible-duplicado', MESSAGES.POSIBLE_DUPLICADO + person);
    // The person couldn't be checked, which is no reason to keep the row out.
    case 'desconocida':
      return { field: 'email', type: 'warning', message: MESSAGES.SIN_COMPROBAR };
    default:
      return null;
  }
}

/**
 * Gives up to three problems in a fixed order: the state, the name, the phone. A new person with
 * an e-mail, a living namesake and the phone of somebody who left gets two warnings, on `nombre`
 * and then on `telefono`.
 */
export function classificationProblems(classification: RowClassification, hasEmail: boolean): MemberRowProblem[] {
  const { estado, nombreDe, telefonoDe } = classification;
  const problem = problemOfState(classification);
  const problems = problem ? [problem] : [];
  // Without an e-mail, "posible-duplicado" already names the living member of that name.
  if (nombreDe && (hasEmail || nombreDe.deBaja || estado === 'importada')) {
    // The first text speaks of another e-mail, which makes sense only if the row has one.
    const known = hasEmail ? MESSAGES.NOMBRE_DE_OTRO_SOCIO : MESSAGES.NOMBRE_DE_SOCIO_VIVO;
    const message = nombreDe.deBaja ? MESSAGES.NOMBRE_DE_SOCIO_DE_BAJA : known + memberReference(nombreDe);
    problems.push({ field: 'nombre', type: 'warning', message });
  }
  // Independent of the state: a shared phone only warns, even beside a refusal.
  if (telefonoDe) {
    const message = telefonoDe.deBaja
      ? MESSAGES.TELEFONO_DE_SOCIO_DE_BAJA
      : MESSAGES.PHONE_DUPLICATE_DB + memberReference(telefonoDe);
    problems.push({ field: 'telefono', type: 'warning', message });
  }
  return problems;
}
