/** What an import tells about the columns of a file. Without it, what stands in an unknown one would be lost unseen. */
import { limpiarTexto } from '@/common/spreadsheets/cell-values';
import type { FilaDeExcel } from '@/common/spreadsheets/read-spreadsheet';
import type { CellValue } from '@/common/spreadsheets/workbook-types';

/** The reader's own fields begin like the key of a column without a header. */
const isColumn = (key: string) => !key.startsWith('__') || key.startsWith('__EMPTY');

export const encabezadosDe = (rows: readonly FilaDeExcel[]): string[] =>
  [...new Set(rows.flatMap(Object.keys))].filter(isColumn);

export function avisosDeColumnas(rows: readonly FilaDeExcel[], isKnown: (header: string) => boolean): string[] {
  const ignored = encabezadosDe(rows).filter(
    (header) => !isKnown(header) && rows.some((row) => limpiarTexto(row[header] as CellValue | undefined) !== ''),
  );
  const texts = ignored.map((header) =>
    header.startsWith('__EMPTY')
      ? 'Se ignoró una columna sin encabezado'
      : `Se ignoró la columna «${header}»: no es de la plantilla`,
  );
  // Several columns without a header are one thing to know.
  return [...new Set(texts)];
}

export function textoDeColumnasFaltantes(headers: readonly string[]): string {
  const names = new Intl.ListFormat('es-MX', { type: 'conjunction' }).format(headers.map((header) => `«${header}»`));
  return `${headers.length === 1 ? 'Falta la columna' : 'Faltan las columnas'} ${names}. Descarga la plantilla y copia tus datos en ella.`;
}
