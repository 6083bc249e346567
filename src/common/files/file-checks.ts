/** What a screen asks of a picked file before anything is read or sent. */

export interface FileRules {
  /** MIME types ("image/png") or extensions (".xlsx"). */
  accept: readonly string[];
  maxBytes: number;
  /** The screen's own texts, in place of the default ones. */
  tooLarge?: string;
  wrongType?: string;
}

export const MEGABYTE = 1024 * 1024;

const UNITS = ['Bytes', 'KB', 'MB', 'GB'];

/** "1.5 KB". */
export function formatFileSize(bytes: number): string {
  const power = Math.min(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), UNITS.length - 1);
  return `${Number((bytes / 1024 ** power).toFixed(2))} ${UNITS[power]}`;
}

/** Why the file is refused; null when it passes. */
export function fileRefusal(file: File, { accept, maxBytes, tooLarge, wrongType }: FileRules): string | null {
  if (file.size > maxBytes)
    return tooLarge ?? `El archivo ${file.name} excede el tamaño máximo de ${formatFileSize(maxBytes)}`;
  const matches = (kind: string) =>
    kind.startsWith('.') ? file.name.toLowerCase().endsWith(kind) : file.type === kind;
  return accept.some(matches) ? null : (wrongType ?? `El tipo de archivo ${file.type} no está permitido`);
}
