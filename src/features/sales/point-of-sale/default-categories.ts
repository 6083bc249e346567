/** How categories look in a gym that has none of its own. */
import { type CategoryConfigs, configDeCategoria } from '@/features/inventory/categories/public/category-look';

/**
 * `icon` is an icon's name, handed on below as `iconUrl`; `color` and `colorDark` are a pair for
 * the same category.
 */
const LOOKS: [id: string, label: string, icon: string, color: string, colorDark: string][] = [
  ['alimentos', 'Alimentos', 'Apple', '#10b981', '#34d399'],
  ['bebidas', 'Bebidas', 'CupSoda', '#0ea5e9', '#38bdf8'],
  ['higiene', 'Higiene', 'Droplet', '#d946ef', '#e879f9'],
  ['rentas', 'Rentas', 'Key', '#6b7280', '#9ca3af'],
  ['ropa', 'Ropa', 'Shirt', '#ec4899', '#f472b6'],
  ['suplementos', 'Suplementos', 'FlaskConical', '#8b5cf6', '#a78bfa'],
];

/**
 * Keyed by id, so a repeated id would silently replace the earlier row. The label goes in as
 * `name`.
 */
export const DEFAULT_PRODUCT_CATEGORIES: CategoryConfigs = Object.fromEntries(
  LOOKS.map(([id, name, iconUrl, color, colorDark]) => [id, configDeCategoria({ name, iconUrl, color, colorDark })]),
);
