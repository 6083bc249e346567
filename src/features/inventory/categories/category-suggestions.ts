/** The colours and the ready-made categories that a gym is offered. */
import { normalizarIdentidad } from '@/common/text/identity';
import type { ProductCategory } from '@main/powersync/tables/row-types';

/**
 * The name labels the swatch and is also its React key, so it has to be unique within the palette.
 */
export interface CategoryColours {
  name: string;
  light: string;
  dark: string;
}

/**
 * Each entry holds the light shade first and the dark one second; swapping them would swap the
 * stored fields. The const assertion keeps the names as literal keys, so a suggestion with a
 * misspelt colour fails to compile, while satisfies still checks that each entry is a pair.
 */
const COLOURS = {
  Emerald: ['#10b981', '#34d399'],
  Green: ['#22c55e', '#4ade80'],
  Blue: ['#3b82f6', '#60a5fa'],
  Sky: ['#0ea5e9', '#38bdf8'],
  Purple: ['#a855f7', '#c084fc'],
  Fuchsia: ['#d946ef', '#e879f9'],
  Yellow: ['#eab308', '#fbbf24'],
  Orange: ['#f97316', '#fb923c'],
  Red: ['#ef4444', '#f87171'],
  Pink: ['#ec4899', '#f472b6'],
  Indigo: ['#6366f1', '#818cf8'],
  Teal: ['#14b8a6', '#2dd4bf'],
  Gray: ['#6b7280', '#9ca3af'],
  Violet: ['#8b5cf6', '#a78bfa'],
  Cyan: ['#06b6d4', '#22d3ee'],
  Lime: ['#84cc16', '#a3e635'],
  Amber: ['#f59e0b', '#fbbf24'],
  Rose: ['#f43f5e', '#fb7185'],
} as const satisfies Record<string, readonly [string, string]>;

/**
 * Object.entries keeps the order in which the names are written above, so that is also the order
 * of the swatches.
 */
export const COLORES_DE_CATEGORIA: readonly CategoryColours[] = Object.entries(COLOURS).map(
  ([name, [light, dark]]) => ({
    name,
    light,
    dark,
  }),
);

/**
 * The key identifies a suggestion apart from its name, so a choice can still be traced to it after
 * the user has renamed the draft.
 */
export interface SuggestedCategory extends Record<'name' | 'description' | 'iconUrl' | 'color' | 'colorDark', string> {
  key: string;
}

/**
 * Takes a colour by its palette name, so the ready-made categories use pairs that the picker can
 * show as chosen.
 */
const suggested = (
  key: string,
  name: string,
  description: string,
  iconUrl: string,
  colours: keyof typeof COLOURS,
): SuggestedCategory => {
  // For 'Teal' this gives color '#14b8a6' and colorDark '#2dd4bf'.
  const [color, colorDark] = COLOURS[colours];
  return { key, name, description, iconUrl, color, colorDark };
};

export const CATEGORIAS_SUGERIDAS: readonly SuggestedCategory[] = [
  suggested('accesorios', 'Accesorios', 'Guantes, cinturones, shakers', 'Dumbbell', 'Teal'),
  suggested('bebidas', 'Bebidas', 'Agua, isotónicos, batidos', 'CupSoda', 'Sky'),
  suggested('cafe', 'Café', 'Espresso, americano, frappé', 'Coffee', 'Indigo'),
  suggested('calzado', 'Calzado', 'Tenis, sandalias, plantillas', 'Footprints', 'Lime'),
  suggested('comida', 'Comida saludable', 'Ensaladas, wraps, bowls', 'Utensils', 'Blue'),
  suggested('higiene', 'Higiene', 'Gel, desodorante, rastrillos', 'Droplet', 'Fuchsia'),
  suggested('proteinas', 'Proteínas', 'Whey, caseína, vegana', 'Egg', 'Yellow'),
  suggested('rentas', 'Rentas', 'Lockers, toallas, candados', 'Key', 'Gray'),
  suggested('ropa', 'Ropa deportiva', 'Playeras, shorts, leggings', 'Shirt', 'Pink'),
  suggested('snacks', 'Snacks', 'Barras, galletas, frutos secos', 'Cookie', 'Orange'),
  suggested('suplementos', 'Suplementos', 'BCAA, creatina, preentreno', 'FlaskConical', 'Violet'),
  suggested('vitaminas', 'Vitaminas', 'Multivitamínicos, omega 3', 'Pill', 'Green'),
];

/**
 * Keyed by the normalised name, so lookups have to normalise theirs with the same function. Two
 * suggestions whose names normalise alike would leave only the later one here.
 */
const SUGGESTED_STYLE_BY_NAME = new Map(
  CATEGORIAS_SUGERIDAS.map((suggestion) => [normalizarIdentidad(suggestion.name), suggestion]),
);

/** A category without an icon, with the suggestion that has its name. */
export interface StyleCandidate {
  category: ProductCategory;
  suggestion: SuggestedCategory;
}

/**
 * Keeps the order of the categories and gives at most one candidate for each. It depends on
 * nothing but its arguments, so callers can simply run it again when the list or the dismissals
 * change.
 */
export const styleCandidatesOf = (
  categories: readonly ProductCategory[],
  dismissed: ReadonlySet<string>,
): StyleCandidate[] =>
  categories.flatMap((category) => {
    // A category named 'Snacks' finds the suggestion with the icon 'Cookie'. It is dropped, by way
    // of the empty array, if it already has an icon or its id was dismissed; an empty iconUrl
    // counts as no icon, just like null.
    const suggestion = SUGGESTED_STYLE_BY_NAME.get(normalizarIdentidad(category.name));
    return suggestion && !category.iconUrl && !dismissed.has(category.id) ? { category, suggestion } : [];
  });
