/** How the text of the shopping list is written on this computer. */
import { isPreviewActive } from '@/common/preview/preview-writes';

export const AGRUPACIONES = { proveedor: 'Proveedor', categoria: 'Categoría', ninguno: 'Sin agrupar' } as const;
export const FORMATOS = { whatsapp: 'WhatsApp', texto: 'Texto simple (correo)' } as const;
export const MAX_NOTA = 500;

export interface PreferenciasDeLaLista {
  groupBy: keyof typeof AGRUPACIONES;
  format: keyof typeof FORMATOS;
  includeStock: boolean;
  note: string;
}

const KEY = 'inventario:lista-compras:preferencias';

const isKeyOf = <Key extends string>(options: Record<Key, string>, value: unknown): value is Key =>
  typeof value === 'string' && Object.hasOwn(options, value);

/** Each field has its own default, so that one that can't be used leaves the others alone. */
export function leerPreferenciasDeLaLista(): PreferenciasDeLaLista {
  let stored: Partial<Record<keyof PreferenciasDeLaLista, unknown>> = {};
  try {
    stored = Object(JSON.parse(localStorage.getItem(KEY) ?? '{}'));
  } catch {
    // Storage that can't be read holds no preferences.
  }
  const { groupBy, format, includeStock, note } = stored;
  return {
    groupBy: isKeyOf(AGRUPACIONES, groupBy) ? groupBy : 'proveedor',
    format: isKeyOf(FORMATOS, format) ? format : 'whatsapp',
    includeStock: typeof includeStock === 'boolean' ? includeStock : true,
    note: typeof note === 'string' ? note.slice(0, MAX_NOTA) : '',
  };
}

export function guardarPreferenciasDeLaLista(preferences: PreferenciasDeLaLista): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(KEY, JSON.stringify(preferences));
  } catch {
    // They hold until the dialog closes.
  }
}
