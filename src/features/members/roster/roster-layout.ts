/** The roster's sheets. Its first columns are those of the member import, so that the file can be imported again. */
import { type DayString, storedDay } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import { type EstadoMembresia, membershipVerdict } from '@/common/rules/membership/membership-verdict';
import type { SheetToWrite } from '@/common/spreadsheets/workbook-types';
import { type SheetColumn, tableSheet } from '@/common/spreadsheets/write-spreadsheet';
import { stripAccents } from '@/common/text/search';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';

/** The header of each column, and its width in characters. */
const ROSTER_COLUMNS = {
  nombre: 32,
  email: 30,
  telefono: 16,
  direccion: 30,
  fecha_inscripcion: 16,
  tipo_membresia: 22,
  fecha_vencimiento: 16,
  motivo_descuento: 14,
  monto_descuento: 14,
  metodo_pago: 14,
  comentarios: 24,
  folio: 10,
  estado: 14,
  fecha_nacimiento: 16,
  genero: 10,
  inicio_de_cobertura: 18,
  ultima_visita: 16,
  visitas: 8,
};

type RosterHeader = keyof typeof ROSTER_COLUMNS;
/**
 * The headers come from ROSTER_COLUMNS, so a column added there doesn't compile until
 * rosterExportRow fills it. Only the visits are a number; a phone such as '0448123456' must stay
 * text to keep its leading zero.
 */
export type RosterRow = Record<Exclude<RosterHeader, 'visitas'>, string> & { visitas: number };

/**
 * Typed by the verdict, so a new verdict without a label doesn't compile. Frozen and cancelled
 * aren't verdicts; rosterMembershipStatus names them itself.
 */
const ROSTER_STATUS_LABELS: Record<EstadoMembresia, string> = {
  active: 'Vigente',
  'expiring-soon': 'Por vencer',
  expired: 'Vencida',
  'not-started': 'Por empezar',
  inactive: 'Sin membresía',
};

/**
 * Keys are in capitals, and the lookup raises the stored text to match. A value without an entry
 * is exported as it was stored.
 */
const ROSTER_GENDER_LABELS = new Map([
  ['MALE', 'Hombre'],
  ['FEMALE', 'Mujer'],
  ['OTHER', 'Otro'],
]);

type Stored = SqlValue | undefined;

/**
 * Null and undefined become '', and a number becomes its digits.
 */
const rosterText = (value: Stored) => String(value ?? '').trim();
/**
 * Keeps the day that the text names, without converting zones: '1990-05-01T00:00:00Z' gives
 * '1990-05-01'. Anything that isn't text, or is shorter than ten characters, gives ''. The
 * characters themselves aren't checked.
 */
const rosterDay = (value: Stored) => (typeof value === 'string' && value.length >= 10 ? value.slice(0, 10) : '');

function rosterMembershipStatus(stored: Stored, expiration: Stored, coverageStart: Stored, today: DayString): string {
  const status = rosterText(stored).toUpperCase();
  // These two are settled before the dates are looked at: a frozen membership that runs until
  // September is «Congelada», however much time it has left.
  if (status === 'FROZEN') return 'Congelada';
  if (status === 'CANCELLED') return 'Cancelada';
  // An unusable day is '' in the sheet but must be null for the verdict, which is told that there
  // is no date.
  const options = { today, coverageStartDate: rosterDay(coverageStart) || null };
  return ROSTER_STATUS_LABELS[membershipVerdict(status, rosterDay(expiration) || null, options)];
}

/**
 * The keys read here are the column names and aliases of the roster query. One that isn't in the
 * row reads as empty, so renaming an alias on one side only blanks the column without an error.
 */
export function rosterExportRow(member: SqlRow, today: DayString, zone: string): RosterRow {
  const gender = rosterText(member.user_gender);
  // An absent count turns into NaN, which would reach the sheet; the check at the end makes it 0.
  const visits = Number(member.total_check_ins);
  // The discount, payment and comment columns are left blank but keep their place among the
  // import's headers. The state falls back to the membership's start when no coverage start is
  // stored, while «inicio_de_cobertura» shows only the stored coverage.
  return {
    nombre: rosterText(member.user_name),
    email: rosterText(member.user_email),
    telefono: rosterText(member.user_phone),
    direccion: rosterText(member.user_address),
    fecha_inscripcion: rosterDay(member.join_date),
    tipo_membresia: rosterText(member.current_membership_name),
    fecha_vencimiento: rosterDay(member.membership_expiration_date),
    motivo_descuento: '',
    monto_descuento: '',
    metodo_pago: '',
    comentarios: '',
    folio: rosterText(member.member_number),
    estado: rosterMembershipStatus(
      member.membership_status,
      member.membership_expiration_date,
      member.membership_coverage_start_date ?? member.membership_start_date,
      today,
    ),
    fecha_nacimiento: rosterDay(member.user_birth_date),
    genero: ROSTER_GENDER_LABELS.get(gender.toUpperCase()) ?? gender,
    inicio_de_cobertura: rosterDay(member.membership_coverage_start_date),
    // An evening visit is already tomorrow in UTC.
    ultima_visita: rosterDay(storedDay(rosterText(member.last_check_in), zone)),
    visitas: Number.isFinite(visits) ? visits : 0,
  };
}

/**
 * Object.entries keeps the order in which the headers are declared, so moving a line in
 * ROSTER_COLUMNS moves the column in the sheet.
 */
const SHEET_COLUMNS = Object.entries(ROSTER_COLUMNS).map(([header, width]): SheetColumn<RosterRow> => ({
  header,
  width,
  // Object.entries widens the keys to string; the cast restores what they are.
  value: (row) => row[header as RosterHeader],
}));

/**
 * The text names the sheet «Socios» and the column «comentarios». Renaming either, or putting an
 * informative column before «comentarios», makes these notes untrue.
 */
const NOTES = [
  'La hoja «Socios» usa los encabezados de la plantilla de importación de Nubo Desk:',
  'se puede volver a importar en Configuración → Importar Socios. Las columnas después de',
  '«comentarios» son informativas y el importador las ignora.',
  'Un socio que nunca tuvo membresía sale sin tipo ni vencimiento, y uno cuyo plan ya',
  'no existe, sin tipo: el importador los marca para completarlos antes de importarlos.',
];

interface RosterFacts {
  gymName: string;
  /**
   * Already formatted for reading, in the gym's zone.
   */
  generated: string;
  today: DayString;
}

export function buildRosterWorkbook(rows: readonly RosterRow[], about: RosterFacts): SheetToWrite[] {
  // Each row has one state, so these counts add up to the total above them. The largest group
  // comes first: 2 «Vigente» before 1 «Sin membresía». Equal counts keep the order in which the
  // states first appear, and the two leading spaces indent them under the total.
  const states = [...groupBy(rows, ({ estado }) => estado)]
    .map(([state, members]) => [`  ${state}`, members.length] as const)
    .toSorted((a, b) => b[1] - a[1]);
  return [
    tableSheet('Socios', SHEET_COLUMNS, rows),
    {
      name: 'Acerca de',
      widths: [22, 44],
      rows: [
        ['Padrón de socios'],
        [],
        ['Gimnasio', about.gymName],
        ['Generado', about.generated],
        ['Día del gimnasio', about.today],
        ['Socios', rows.length],
        ...states,
        [],
        ...NOTES.map((line) => [line]),
      ],
    },
  ];
}

export function rosterFileName(gymName: string, day: DayString): string {
  const slug = stripAccents(gymName)
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 40);
  return `padron-${slug || 'gimnasio'}-${day}.xlsx`;
}
