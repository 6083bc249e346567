/** Turns a refused upload into texts that a receptionist can act on. */
import { NO_PASSWORD_PREFIX_MESSAGE, UNSENT_MESSAGE } from '@/common/powersync/dead-letters';
import { readableOps } from './use-dead-letters';

const SOCIOS = 'Socios';
const CAJA = 'Caja';
const CLASES = 'Clases';
const INVENTARIO = 'Inventario';
const PERSONAL = 'Personal';
const VENTA = 'Punto de venta';

/** What each table's rows are called, and the area they belong to. */
const DEAD_LETTER_TABLE_NOUNS: Readonly<Record<string, readonly [noun: string, area: string]>> = {
  gym_challenges: ['el reto', 'Retos'],
  gym_challenge_winners: ['el premio del reto', 'Retos'],
  members: ['el socio', SOCIOS],
  MEMBERSHIPS: ['la membresía', SOCIOS],
  MEMBERSHIP_CLASS_ACCESS: ['el acceso a clases de la membresía', SOCIOS],
  MEMBERSHIP_APPOINTMENT_ACCESS: ['el acceso a citas de la membresía', SOCIOS],
  sales: ['la venta', VENTA],
  sale_payments: ['el pago de la venta', VENTA],
  products: ['el producto', INVENTARIO],
  product_batches: ['el lote de producto', INVENTARIO],
  product_categories: ['la categoría de productos', INVENTARIO],
  suppliers: ['el proveedor', INVENTARIO],
  unit_of_measures: ['la unidad de medida', INVENTARIO],
  cash_register_sessions: ['el corte de caja', CAJA],
  cash_register_transactions: ['el movimiento de caja', CAJA],
  cash_payroll_payouts: ['el pago de sueldo desde caja', CAJA],
  EXPENSES: ['el gasto', 'Finanzas'],
  USERS: ['el usuario', PERSONAL],
  employee_attendance: ['la asistencia del personal', PERSONAL],
  attendance_config: ['la configuración de asistencia', PERSONAL],
  INSTRUCTORS: ['el instructor', CLASES],
  CLASS_TEMPLATES: ['la plantilla de clase', CLASES],
  CLASS_SESSIONS: ['la sesión de clase', CLASES],
  CLASS_ENROLLMENTS: ['la inscripción a la clase', CLASES],
  CLASS_ATTENDANCE: ['la asistencia a la clase', CLASES],
  LOCKERS: ['el casillero', 'Casilleros'],
  GYM_ACCESS_LOGS: ['el registro de acceso', 'Control de acceso'],
  announcement_templates: ['la plantilla de aviso', 'Avisos'],
  task_templates: ['la plantilla de tarea', 'Tareas'],
  task_instances: ['la tarea', 'Tareas'],
};

/**
 * An unlisted table still gets a title, as in "No se pudo crear un registro", with an empty area.
 * The lookup minds the case of the name.
 */
const wordsFor = (tableName: string) => DEAD_LETTER_TABLE_NOUNS[tableName] ?? ['un registro', ''];

/** "la venta". */
export const nounOf = (tableName: string): string => wordsFor(tableName)[0];

/**
 * Keyed in upper case: describeDeadLetter converts opType before it looks here, and says "guardar"
 * for an operation that isn't listed.
 */
const DEAD_LETTER_OP_VERBS: Readonly<Record<string, string>> = {
  PUT: 'crear',
  INSERT: 'crear',
  PATCH: 'actualizar',
  UPDATE: 'actualizar',
  DELETE: 'eliminar',
};

/** "[PowerSync dispatcher] POST https://… → 409: body", as the uploader words a refusal of the server. */
const DISPATCHER_ERROR_PATTERN = /^\s*(?:\[[^\]]*\]\s+)?([A-Z]+)\s+(\S+)\s*(?:→|->)\s*\d{3}\s*:\s*([\s\S]*)$/;

/** The program's own reasons, for a change that never reached the server. */
const OWN_MESSAGES = [UNSENT_MESSAGE, NO_PASSWORD_PREFIX_MESSAGE];

/** A longer text isn't a sentence for the user. */
const PLAIN_MESSAGE_MAX = 300;

/**
 * What the texts are made from. The optional fields only sharpen them: without status and opsJson
 * the advice rests on statusCode alone.
 */
export interface RefusedChange {
  tableName: string;
  opType: string;
  rowId: string;
  /**
   * 0 for a change that the server never answered, such as one left unsent.
   */
  statusCode: number;
  errorMessage: string | null;
  /**
   * "orphaned" is the value that changes the advice.
   */
  status?: string;
  transactionId?: string | null;
  /** The whole transaction. */
  opsJson?: string;
}

/**
 * The first four fields are for the user; technical keeps the details that support needs,
 * including the error text as it came.
 */
export interface DeadLetterDescription {
  title: string;
  reason: string;
  hint: string;
  area: string;
  technical: {
    method: string;
    url: string | null;
    statusCode: number;
    /**
     * Indented if it is JSON, otherwise the trimmed text; null when there is none.
     */
    responseBody: string | null;
    raw: string;
    table: string;
    rowId: string;
    transactionId: string | null;
  };
}

/** Undefined for a text that is no JSON. */
function parseJson(text: string): unknown {
  try {
    // JSON has no undefined, so that result can't be mistaken for a parsed value. The text "null"
    // does parse, to null, and callers must tell the two apart.
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** What the server itself says in the body of its answer. */
function serverMessageFromBody(text: string): string | null {
  const body = text.trim();
  // Null, here and below, hands the choice of words over to the status.
  if (body === '') return null;
  const parsed = parseJson(body);
  // A page in HTML comes from a proxy and says nothing about the change.
  if (parsed === undefined) return body.length <= PLAIN_MESSAGE_MAX && !body.startsWith('<') ? body : null;
  // Can be an empty string, which is why describeDeadLetter falls back with || and not with ??.
  if (typeof parsed === 'string') return parsed;
  // The ?. is for a body of null. A number, or a list at the top level, has no message and ends as
  // null two lines below.
  const message = (parsed as { message?: unknown } | null)?.message;
  if (typeof message === 'string') return message.trim() || null;
  if (!Array.isArray(message)) return null;
  // A list of "Falta el folio", 3 and "Falta la caja" reads "Falta el folio · Falta la caja". If
  // no text is left, the join is empty and becomes null.
  return message.filter((part) => typeof part === 'string').join(' · ') || null;
}

/**
 * The last resort, when neither the program nor the body gives a reason. 500 and above are put
 * down to the server; 0 or an unlisted status such as 429 gets the general sentence.
 */
function syncRejectionReason(statusCode: number): string {
  if (statusCode === 401 || statusCode === 403) return 'Tu usuario no tiene permiso para hacer este cambio.';
  if (statusCode === 404) return 'El registro ya no existe en el servidor; es posible que alguien lo haya eliminado.';
  if (statusCode === 409) return 'El registro cambió en el servidor o su estado ya no admite esta modificación.';
  if (statusCode === 400 || statusCode === 422) return 'Los datos enviados no son válidos para el servidor.';
  return statusCode >= 500 ? 'El servidor tuvo un problema al procesar el cambio.' : 'El servidor rechazó el cambio.';
}

const RETRY_ADVICE = 'Puedes reintentarlo; si vuelve a fallar, expórtalo y compártelo con soporte.';

/**
 * Searches the whole transaction, since the refused row may be the sale while its payment is
 * another operation of the same transaction. Without opsJson, or when its operations can't be
 * read, it counts as no payment.
 */
const recordsPayment = ({ opsJson }: RefusedChange) =>
  (opsJson !== undefined &&
    readableOps({ opsJson })?.some(({ table, op }) => table === 'sale_payments' && op === 'PUT')) ??
  false;

/**
 * The order matters: an orphaned change can't be retried here whatever its status, and a payment
 * must be caught before the advice by status, which for 401, 403, 404 and 409 can mention
 * discarding.
 */
function syncRejectionAdvice(change: RefusedChange): string {
  const { statusCode, status } = change;
  if (status === 'orphaned')
    return 'Este cambio es de una sesión anterior de otro gimnasio, por eso no se puede reintentar aquí. Expórtalo si necesitas conservarlo y descártalo.';
  // The customer has paid: nobody is told to discard the only record of it.
  if ([401, 403, 404, 409].includes(statusCode) && recordsPayment(change)) return RETRY_ADVICE;
  if (statusCode === 401 || statusCode === 403)
    return 'Pide a un administrador el permiso correspondiente y reintenta, o descarta el cambio.';
  if (statusCode === 404) return 'Si el registro ya no debe existir, descarta el cambio; no hay nada que actualizar.';
  // Not among the statuses of the payment rule, as this advice doesn't mention discarding.
  if (statusCode === 400 || statusCode === 422)
    return 'Corrige el dato en su pantalla y vuelve a guardarlo. Reintentar este envío daría el mismo error.';
  if (statusCode === 409)
    return 'Resuelve lo que indica el mensaje y luego reintenta. Si el cambio ya no aplica, descártalo.';
  return RETRY_ADVICE;
}

/**
 * A PUT on sales whose error reads "POST", a URL, "→ 409:" and a JSON message gives the title "No
 * se pudo crear la venta", the server's message as reason, the hint for 409, and POST with that
 * URL as technical detail.
 */
export function describeDeadLetter(change: RefusedChange): DeadLetterDescription {
  const { tableName, opType, rowId, statusCode, errorMessage, transactionId } = change;
  const [noun, area] = wordsFor(tableName);
  const verb = DEAD_LETTER_OP_VERBS[opType.toUpperCase()] ?? 'guardar';
  const raw = errorMessage ?? '';
  // If the text isn't in the uploader's format, exec gives null and the defaults hold: opType, no
  // URL and no body. The reason then comes from the status or the program's own messages, and the
  // text itself survives in raw. The skipped first item is the whole match.
  const [, method = opType, url = null, sent = ''] = DISPATCHER_ERROR_PATTERN.exec(raw) ?? [];
  const body = sent.trim();
  // Parsed here as well to lay out the body for support. Compared with undefined below, so that a
  // body of null still shows as "null".
  const parsed = parseJson(body);
  return {
    title: `No se pudo ${verb} ${noun}`,
    reason: OWN_MESSAGES.includes(raw) ? raw : serverMessageFromBody(body) || syncRejectionReason(statusCode),
    hint: syncRejectionAdvice(change),
    area,
    technical: {
      method,
      url,
      statusCode,
      responseBody: parsed === undefined ? body || null : JSON.stringify(parsed, null, 2),
      raw,
      table: tableName,
      rowId,
      transactionId: transactionId ?? null,
    },
  };
}
