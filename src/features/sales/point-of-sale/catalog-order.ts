/** The orders in which the cashier can have the catalogue, and the one chosen on this computer. */
import { isPreviewActive } from '@/common/preview/preview-writes';

export const ORDENES_DEL_CATALOGO = [
  { value: 'mas-vendidos', label: 'Más vendidos' },
  { value: 'menos-vendidos', label: 'Menos vendidos' },
  { value: 'a-z', label: 'A–Z' },
  { value: 'z-a', label: 'Z–A' },
  { value: 'mas-stock', label: 'Más stock' },
  { value: 'menos-stock', label: 'Menos stock' },
] as const;

export type CatalogOrder = (typeof ORDENES_DEL_CATALOGO)[number]['value'];

const KEY = 'pos:catalogo:orden';

export function leerOrdenDelCatalogo(): CatalogOrder {
  let stored: string | null = null;
  try {
    stored = localStorage.getItem(KEY);
  } catch {
    // Storage that can't be read holds no choice.
  }
  return ORDENES_DEL_CATALOGO.find(({ value }) => value === stored)?.value ?? 'mas-vendidos';
}

export function guardarOrdenDelCatalogo(order: CatalogOrder): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(KEY, order);
  } catch {
    // The order holds until the page closes.
  }
}
