/** What the imports share when they send the rows of a spreadsheet to the server in several requests. */

export interface ProgresoDeImportacion {
  isImporting: boolean;
  /** The first row of the request under way, from 1; 0 before the first request. */
  currentRow: number;
  totalRows: number;
  successCount: number;
  failureCount: number;
  currentStatus: string;
}

export const NO_PROGRESS: ProgresoDeImportacion = {
  isImporting: false,
  currentRow: 0,
  totalRows: 0,
  successCount: 0,
  failureCount: 0,
  currentStatus: '',
};

/** A retry sends these again. */
export const isToRetry = ({ resultado }: { resultado?: string | undefined }): boolean =>
  resultado === 'fallida' || resultado === 'sin-confirmar';

/** Of the rows that were left when whoever began the import signed out. */
export const UNSENT_ROW = {
  resultado: 'fallida',
  detalle: 'No se envió, porque se cerró la sesión durante la importación. Reintenta.',
} as const;
