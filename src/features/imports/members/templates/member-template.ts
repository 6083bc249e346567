/** The two workbooks of the member import: the template to fill in, and a list to match an earlier system's plans with. */
import { todayInZone } from '@/common/days/calendar-days';
import type { DropDown, SheetToWrite } from '@/common/spreadsheets/workbook-types';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import { MEMBER_IMPORT_COLUMNS, type MemberImportColumn } from './member-columns';

/**
 * One entry is one row of the sheet. The sheet name "Socios" and the numbers of rows 2 and 3
 * repeat what buildMemberTemplate writes, so they must change together. The discount example is
 * 519 - 400 = 119, the amount that the column's example shows as well.
 */
const INSTRUCTIONS = [
  'INSTRUCCIONES PARA IMPORTACIÓN DE SOCIOS',
  '',
  'IMPORTANTE:',
  "- La hoja 'Socios' es la plantilla: no cambies sus encabezados.",
  '- La fila 2 describe cada columna. Puedes borrarla.',
  '- La fila 3 tiene ejemplos. Bórrala o reemplázala con tus datos.',
  '',
  'CAMPOS REQUERIDOS:',
  '- nombre: nombre completo del socio',
  '- fecha_inscripcion: el día en que el socio se inscribió por primera vez (YYYY-MM-DD)',
  '- tipo_membresia: nombre exacto de la membresía, como está configurada en el sistema',
  '- fecha_vencimiento: el día en que vence su membresía (YYYY-MM-DD)',
  '',
  'CAMPOS OPCIONALES:',
  '- email: si lo dejas vacío, el socio se da de alta sin correo. Al volver a subir el archivo se le reconoce por su nombre, teléfono y fecha de inscripción',
  '- telefono: de 10 a 15 dígitos',
  '- metodo_pago: EFECTIVO, TARJETA o TRANSFERENCIA. Vacío significa EFECTIVO',
  '- direccion: dirección completa',
  '- motivo_descuento: la razón del descuento (por ejemplo Migración, Adulto mayor o Cortesía)',
  '- monto_descuento: los pesos que se le restan al precio de la membresía, nunca más que el precio',
  '- comentarios: notas sobre el socio',
  '',
  'NOTAS SOBRE DESCUENTOS:',
  '- El motivo es texto libre: deja constancia del descuento.',
  '- El monto es un número positivo, sin el signo "$".',
  '- Ejemplo: un cliente pagó 400 pesos por una mensualidad de 519.',
  "  Escribe 119 en monto_descuento y 'Migración' en motivo_descuento.",
  '- Los descuentos quedan escritos en las notas del socio, para auditoría.',
  '',
  'FORMATO DE FECHAS:',
  '- Usa YYYY-MM-DD (por ejemplo 2025-01-15).',
  '- Las fechas de la hoja de cálculo se convierten solas.',
  '',
  'NÚMERO DE SOCIO:',
  '- Se genera durante la importación.',
  '- Lleva el prefijo configurado para la sucursal.',
  '',
  'DATOS BIOMÉTRICOS:',
  '- Hay que capturarlos de nuevo en este sistema.',
  '- No se pueden importar del sistema anterior.',
];

/**
 * Each line becomes a row with a single cell, in one wide column.
 */
const buildMemberInstructionsSheet = (): SheetToWrite => ({
  name: 'Instrucciones',
  widths: [100],
  rows: INSTRUCTIONS.map((line) => [line]),
});

export function buildMemberTemplate(): SheetToWrite[] {
  // The annotation widens the entries to the common type. Without it, "required" couldn't be read
  // from the columns that leave it out.
  const columns: MemberImportColumn[] = Object.values(MEMBER_IMPORT_COLUMNS);
  // Widths, headers, hints and examples come from the same object in the same order, so a new
  // column needs no change here.
  const members = {
    name: 'Socios',
    widths: columns.map(({ width }) => width),
    rows: [
      Object.keys(MEMBER_IMPORT_COLUMNS),
      columns.map(({ required, hint }) => `${required ? '(Requerido)' : '(Opcional)'} ${hint}`),
      columns.map(({ example }) => example),
    ],
  };
  // The members come first, because the parser reads that sheet when it is given no name.
  return [members, buildMemberInstructionsSheet()];
}

/** What the matching list needs to know of a plan. */
export interface ReferencePlan {
  name: string;
  /**
   * Shown as it is, without rounding: 519.5 becomes "$519.5".
   */
  price: number;
  durationDays: number;
}

/**
 * Header and width of each column. The positions matter: the rows below put the plan's name third
 * and its price fourth, and the drop-down points to column C. A column moved here has to be moved
 * there too.
 */
const REFERENCE_COLUMNS = {
  'Tu Membresía Anterior (llenar)': 35,
  'Costo Anterior (llenar)': 22,
  'Membresía del Sistema': 35,
  'Costo y Duración (referencia)': 22,
  'Motivo de descuento (opcional)': 30,
  'Monto de descuento (opcional)': 25,
  'Comentarios (opcional)': 40,
};

/**
 * Sets both the reach of the drop-down and how far a short list is filled up with empty rows.
 */
const REFERENCE_ROWS = 20;
/** A longer list makes the file unreadable. */
const MAX_LITERAL_LIST = 255;
/**
 * Used in the formula and as the sheet's name, which must be equal. A name with a blank would need
 * quotes in the formula.
 */
const PLAN_SHEET = 'Planes';

function planDropDown(names: readonly string[]): DropDown {
  const list = names.join(',');
  // In a written-out list a comma separates the choices, so "Pareja, anual" would become two, and
  // a quote would end the text. Such names are listed in cells instead, as are lists that are too
  // long.
  const fits = list.length <= MAX_LITERAL_LIST && !names.some((name) => /[,"]/.test(name));
  // The 20 rows under the header are C2 to C21. The source is either the quoted list, which is
  // just "" without plans, or an absolute range such as Planes!$A$1:$A$9.
  return {
    cells: `C2:C${REFERENCE_ROWS + 1}`,
    source: fits ? `"${list}"` : `${PLAN_SHEET}!$A$1:$A$${names.length}`,
    errorTitle: 'Valor inválido',
    errorText: 'Por favor seleccione una membresía de la lista',
  };
}

export function buildMembershipReference(plans: readonly ReferencePlan[]): SheetToWrite[] {
  const names = plans.map(({ name }) => name);
  const dropDown = planDropDown(names);
  // The two blanks are the user's old plan and its cost. The last three columns get no cells at
  // all.
  const rows = plans.map(({ name, price, durationDays }) => ['', '', name, `$${price} - ${durationDays} días`]);
  // Two plans leave 18 empty rows. With more than 20 plans the difference is negative, and
  // Math.max turns it into none.
  const empty = Array.from({ length: Math.max(0, REFERENCE_ROWS - plans.length) }, () => []);
  const sheets: SheetToWrite[] = [
    {
      name: 'Mapeo de Membresías',
      widths: Object.values(REFERENCE_COLUMNS),
      rows: [Object.keys(REFERENCE_COLUMNS), ...rows, ...empty],
      dropDowns: [dropDown],
    },
  ];
  // A written-out list begins with a quote, even if a plan is called "Planes", so this is true
  // only for a reference. The sheet has no header row, because the range starts at A1.
  if (dropDown.source.startsWith(PLAN_SHEET))
    sheets.push({ name: PLAN_SHEET, hidden: true, rows: names.map((name) => [name]) });
  return sheets;
}

/**
 * The day is that of UTC, so late in the evening the name may already carry tomorrow's date.
 */
const fileName = (start: string) => `${start}_${todayInZone('UTC')}.xlsx`;

/** A failure only goes to the log: the page stays as it was. */
export const downloadMemberTemplate = (): Promise<void> =>
  saveSpreadsheet(fileName('plantilla_importacion_socios'), buildMemberTemplate()).catch((error: unknown) =>
    console.error('Error downloading template:', error),
  );

/**
 * A rejected save is caught here, so the button can drop the promise without an unhandled
 * rejection.
 */
export const downloadMembershipReference = (plans: readonly ReferencePlan[]): Promise<void> =>
  saveSpreadsheet(fileName('referencia_membresias'), buildMembershipReference(plans)).catch((error: unknown) =>
    console.error('Error downloading membership reference:', error),
  );
