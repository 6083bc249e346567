/** Says what became of a change that the server could not save as it was sent, and what to repair by hand. */
import { accessIndex } from '@/common/access/access-tree';
import { SENSITIVE_ACTIONS } from '@/common/access/sensitive-actions';
import type { ServerDrop } from './sync-telemetry-client';

/**
 * The two texts a reader gets: titulo says what happened, accion what to do about it. They stay in
 * one type because every lookup below yields both together, so a reason can't end up with the
 * title of one case and the advice of another.
 */
interface DropTexts {
  titulo: string;
  accion: string;
}

/**
 * The texts plus what is needed to find the record again. Several texts tell the reader to look
 * for "el identificador de abajo" or to note it down, so the identifier has to be shown along with
 * them.
 */
export interface ServerDropDescription extends DropTexts {
  /** To be repaired by hand, or only to be looked at. */
  severidad: 'reparar' | 'revisar';
  /**
   * The noun for the kind of record, from the table's name: "Venta" for sales, "Registro" for a
   * table without an entry.
   */
  sujeto: string;
  /**
   * The row's id as the drop carries it, not shortened or reworded, since the advice relies on it
   * to find the record.
   */
  identificador: string;
  /**
   * An empty string when the table has no entry in DROP_TABLE_NOUNS, so a caller has to cope with
   * having no area to show.
   */
  area: string;
}

/** Names by user id; null while they aren't read. */
export type UserNames = ReadonlyMap<string, string> | null;

/**
 * A reason outside this set gets 'revisar', and so does one this code doesn't know. Adding a text
 * for a new reason is therefore not enough if it calls for repair: it has to be listed here too.
 */
const REPAIRED_BY_HAND: ReadonlySet<string> = new Set(['SALE_DEGRADED', 'SETTLE_FAILED', 'ORPHAN_CHILD']);

/**
 * Keyed by the exact reason. ACCESS_ACTION_UNAUTHORIZED and FIELD_STRIPPED have no entry, because
 * textsOf answers them first: their wording depends on the table, the user or the message and not
 * on the reason alone. The type promises a text for any string, yet a missing key gives undefined,
 * which is why the lookup has a fallback.
 */
const DROP_REASON_TEXTS: Readonly<Record<string, DropTexts>> = {
  SALE_DEGRADED: {
    titulo: 'El cobro se guardó, pero incompleto',
    accion:
      'El servidor prefirió guardar la venta antes que perderla, dejando fuera lo que no pudo enlazar. Ábrela con el identificador de abajo y completa a mano lo que falte: si iba con socio, su membresía NO se activó ni se sellaron sus cuotas. Reintentar no sirve — la venta ya está guardada así.',
  },
  SETTLE_FAILED: {
    titulo: 'El cobro entró, pero su efecto quedó pendiente',
    accion:
      'El dinero está registrado; lo que debía ocurrir después (activar la membresía, sellar las cuotas) no se completó. Revisa el registro de abajo y aplícalo a mano.',
  },
  ORPHAN_CHILD: {
    titulo: 'Un renglón llegó sin el documento al que pertenece',
    accion:
      'Se descartó para no dejar un dato suelto colgando. Abre el documento en el equipo donde se capturó y vuelve a agregar el renglón que falte.',
  },
  TERMINAL_4XX: {
    titulo: 'El servidor rechazó el cambio y no se guardó',
    accion:
      'Aquí no hay nada que reparar: la copia del cambio quedó guardada en el equipo donde se hizo. Entra a esa computadora, abre esta misma pantalla y reintenta o descarta desde la lista de arriba.',
  },
  CASH_SESSION_NOT_OPEN: {
    titulo: 'Un cobro en efectivo llegó con su turno ya cerrado',
    accion:
      'El cobro se guardó y su efectivo quedó en el turno donde se cobró, como ajuste posterior al cierre: lo que se firmó en ese corte no cambia, y la diferencia que veas en él es este cobro. Si el mensaje dice que el turno estaba borrado, el efectivo no quedó en ningún cajón: revísalo con el cajero.',
  },
  SALE_TIME_UNTRUSTED: {
    titulo: 'Una venta quedó con la hora en que llegó al servidor',
    accion:
      'La venta se guardó completa, con todo lo que se cobró, pero con la hora en que llegó al servidor y no con la que le puso la computadora que cobró. Pasa por una de dos: esa computadora tiene el reloj adelantado, o la venta tardó más de 30 días en llegar (estuvo ese tiempo sin internet, o tiene la fecha atrasada). Revisa la fecha y la hora de esa computadora. Sus pagos conservan la hora que ella les puso, así que en los reportes por fecha de pago pueden salir en otro día que la venta: uno posterior si el reloj va adelantado, o el de entonces si tardó en llegar. Se avisa una vez al día por cada turno de caja (o por sucursal, si la venta no tenía turno), aunque hayan sido varias ventas.',
  },
  NO_DISPATCHER: {
    titulo: 'La aplicación no supo a dónde enviar el cambio',
    accion:
      'Es un defecto de la aplicación, no un error de captura: ese cambio no llegó al servidor. Anota la fecha y el identificador y repórtalo a soporte.',
  },
};

/**
 * Used when a reason has no entry, so that a drop still gets a title and advice instead of
 * undefined texts.
 */
const UNKNOWN_REASON: DropTexts = {
  titulo: 'El servidor registró un problema con este cambio',
  accion:
    'Esta versión de la aplicación no reconoce el motivo, así que puede ser más nuevo que ella. Anota la fecha y el identificador y repórtalo a soporte.',
};

/** By how the desk that took the data off words its report. */
const STRIPPED_FIELD_TEXTS: readonly [wording: RegExp, texts: DropTexts][] = [
  [
    /^se quitó el campo cost\b/,
    {
      titulo: 'El cambio se guardó, pero sin su costo',
      accion:
        'Este cambio se capturó con una versión anterior de la aplicación y quedó pendiente de subir con un costo de $0, que no se puede distinguir de un costo real. Para no borrar el costo verdadero se quitó ese dato y se guardó todo lo demás. Si el costo de este producto de verdad es $0, captúralo de nuevo en su ficha (necesitas permiso para ver costos); si no, no hay nada que hacer.',
    },
  ],
  [
    /^se quitó holiday_multiplier\b/,
    {
      titulo: 'El cambio se guardó, pero sin el multiplicador de festivo',
      accion:
        'El multiplicador de día festivo que se capturó estaba fuera de lo permitido (entre 1 y 3), así que se descartó ese dato y se guardó todo lo demás: sigue el multiplicador anterior. Si debía cambiar, captúralo de nuevo con un valor entre 1 y 3.',
    },
  ],
];

/**
 * For a stripped field whose message fits none of the wordings above, or which came without a
 * message. It sends the reader to the technical detail because the field isn't known here.
 */
const OTHER_STRIPPED_FIELD: DropTexts = {
  titulo: 'Un dato de este cambio no se guardó',
  accion:
    'El servidor no recibe ese dato de esta forma y conserva el suyo. El detalle técnico dice cuál fue: abre el registro, revisa que esté como debe y, si falta algo, captúralo de nuevo.',
};

/**
 * Keys are matched exactly, capitals included: EXPENSES is found, expenses would not be. A table
 * left out still gets a description, as "Registro" with an empty area.
 */
const DROP_TABLE_NOUNS: Readonly<Record<string, readonly [subject: string, area: string]>> = {
  sales: ['Venta', 'Punto de venta'],
  sale_payments: ['Pago de venta', 'Punto de venta'],
  cash_register_sessions: ['Corte de caja', 'Caja'],
  cash_register_transactions: ['Movimiento de caja', 'Caja'],
  employee_attendance: ['Asistencia', 'Personal'],
  MEMBERSHIP_HISTORY: ['Membresía', 'Socios'],
  MEMBERSHIPS: ['Membresía', 'Socios'],
  members: ['Socio', 'Socios'],
  corporate_agreement_members: ['Acreditación en convenio', 'Socios'],
  products: ['Producto', 'Inventario'],
  product_batches: ['Lote', 'Inventario'],
  EXPENSES: ['Gasto', 'Finanzas'],
  USERS: ['Usuario', 'Personal'],
  CLASS_ENROLLMENTS: ['Inscripción', 'Clases'],
  CLASS_ATTENDANCE: ['Asistencia a clase', 'Clases'],
  LOCKERS: ['Casillero', 'Casilleros'],
  attendance_config: ['Configuración del checador', 'Personal'],
};

/**
 * The order matters: a missing id is told apart first, then names that haven't been read, and only
 * then a name that isn't in the map. Without the second check, every user would be said to have
 * left the gym while the names are still loading.
 */
function whoSynced(userId: string | null | undefined, names: UserNames): string {
  if (!userId) return 'Alguien (el servidor no dijo quién)';
  if (!names) return 'Un usuario cuyo nombre todavía no se pudo leer';
  return names.get(userId) ?? 'Un usuario que ya no está en este gimnasio';
}

/** The server names the missing permission by its access key. */
function permissionPhrase({ tableName, errorMessage }: ServerDrop): string {
  // A null or missing message becomes an empty key, and surrounding blanks are cut off, since the
  // lookup below needs the exact key.
  const key = errorMessage?.trim() ?? '';
  const { keys } = SENSITIVE_ACTIONS.registrarAbono;
  // On a sale payment, any of the keys of registrarAbono is shown under the one label of recording
  // a payment. The same key on another table keeps its own label, so the opening sale and a later
  // payment can be told apart.
  const isPayment = tableName === 'sale_payments' && keys.some((one) => one === key);
  // A key that isn't in the access tree gives no label, and the phrase falls back to "esta
  // acción", which still reads well in the sentences that use it.
  const label = accessIndex.nodes.get(isPayment ? 'sales.day_sales.record_payment' : key)?.def.label;
  return label ? `«${label}»` : 'esta acción';
}

/**
 * The wording follows the table, because what the server did differs: for prices and payroll rules
 * it kept its own value and saved the rest, while for accreditations and money it kept the record
 * as sent. The last return serves every table not named before it.
 */
function unauthorizedActionText(drop: ServerDrop, names: UserNames): DropTexts {
  const who = whoSynced(drop.userId, names);
  const phrase = permissionPhrase(drop);
  if (drop.tableName === 'products' || drop.tableName === 'LOCKERS')
    return {
      titulo: 'Se guardó el cambio, pero sin el precio',
      accion: `${who} sincronizó un cambio de precio sin permiso para ${phrase}. El servidor guardó lo demás e ignoró el precio: sigue el anterior. Si el precio debía cambiar, que lo cambie alguien con ese permiso.`,
    };
  if (drop.tableName === 'attendance_config')
    return {
      titulo: 'Se guardó el cambio, pero sin las reglas de nómina',
      accion: `${who} sincronizó un cambio en las reglas de nómina del checador (tolerancias, descuento por retardo, multiplicador de festivo o periodo de pago) sin permiso para ${phrase}. El servidor guardó lo demás e ignoró las reglas de nómina: siguen las anteriores. Si debían cambiar, que las cambie alguien con permiso de Nómina.`,
    };
  // This text doesn't use the permission phrase, as its title already says what was done.
  if (drop.tableName === 'corporate_agreement_members')
    return {
      titulo: 'Se acreditó a un socio en un convenio sin permiso',
      accion: `${who} sincronizó una acreditación sin tener ese permiso. Como el descuento ya pudo cobrarse, se guardó tal cual. Revísala en el convenio y revócala si no procede: el permiso se mira a quien sincroniza, que no siempre es quien acreditó.`,
    };
  return {
    titulo: 'Se registró una acción de dinero sin permiso',
    accion: `${who} sincronizó ${phrase} sin tener ese permiso. Como el dinero ya se había movido, se guardó tal cual y queda anotado aquí. Revísalo con esa persona: el permiso se mira a quien sincroniza, que no siempre es quien cobró (si cerró sesión sin red, lo sube el siguiente que entra).`,
  };
}

/**
 * The two reasons that need more than a fixed text are answered first; with no entry in the table
 * of texts, they would otherwise end up as unknown.
 */
function textsOf(drop: ServerDrop, names: UserNames): DropTexts {
  if (drop.reason === 'ACCESS_ACTION_UNAUTHORIZED') return unauthorizedActionText(drop, names);
  // The first wording that matches wins. Both are tied to the start of the message and end at a
  // word boundary, so "se quitó el campo cost" matches, but "se quitó el campo cost_price"
  // doesn't, as an underscore counts as part of the word.
  if (drop.reason === 'FIELD_STRIPPED')
    return STRIPPED_FIELD_TEXTS.find(([wording]) => wording.test(drop.errorMessage ?? ''))?.[1] ?? OTHER_STRIPPED_FIELD;
  return DROP_REASON_TEXTS[drop.reason] ?? UNKNOWN_REASON;
}

/**
 * Needs no network or state: the same drop and names give the same description. Call it again once
 * the names are read, as the texts about permissions contain the user's name.
 */
export function describeServerDrop(drop: ServerDrop, names: UserNames): ServerDropDescription {
  const [sujeto, area] = DROP_TABLE_NOUNS[drop.tableName] ?? ['Registro', ''];
  const severidad = REPAIRED_BY_HAND.has(drop.reason) ? 'reparar' : 'revisar';
  return { ...textsOf(drop, names), severidad, sujeto, identificador: drop.rowId, area };
}
