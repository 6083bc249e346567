/** How a product category looks wherever its products appear: icon, name and colours for light and dark. */
import { Package, type LucideIcon } from 'lucide-react';
import type { CSSProperties } from 'react';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { iconNamed } from './category-icons';

type Colours = Pick<ProductCategory, 'color' | 'colorDark'>;

const NEUTRAL = '#6b7280';
const NEUTRAL_PAIR = [NEUTRAL, '#9ca3af'] as const;

const isHexColour = (text: string | null | undefined): text is string => /^#[0-9a-f]{6}$/i.test(text ?? '');

/** From 0 to 1 as the eye judges it: around 0.4 dark and white text are equally readable on the colour. */
function brightness(colour: string): number {
  const [red, green, blue] = [1, 3, 5].map((at) => {
    const share = Number.parseInt(colour.slice(at, at + 2), 16) / 255;
    return share <= 0.04045 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return (0.2126 * red + 0.7152 * green + 0.0722 * blue) ** 0.55;
}

const inkOn = (colour: string) => (brightness(colour) > 0.4 ? '#0b1020' : '#ffffff');

/**
 * Style variables of the colours and of the text on them. The darker colour serves the light theme, whichever
 * field it was stored in.
 */
export function estiloDeCategoria(color?: string | null, colorDark?: string | null): CSSProperties {
  const given = [color, colorDark].filter(isHexColour).sort((a, b) => brightness(a) - brightness(b));
  const [claro, oscuro = claro] = given.length > 0 ? (given as [string, string?]) : NEUTRAL_PAIR;
  return {
    '--cat-claro': claro,
    '--cat-oscuro': oscuro,
    '--cat-tinta-claro': inkOn(claro),
    '--cat-tinta-oscuro': inkOn(oscuro),
  } as CSSProperties;
}

/** What paints with them. */
export const CATEGORY_TEXT = 'text-(--cat-claro) dark:text-(--cat-oscuro)';
export const CATEGORY_FILL =
  'bg-(--cat-claro) text-(--cat-tinta-claro) dark:bg-(--cat-oscuro) dark:text-(--cat-tinta-oscuro)';

/** The colours that categories first had, each with the one that its surfaces fade to. */
const FAMILIES: Record<string, string> = {
  '#f97316': '#f59e0b',
  '#3b82f6': '#06b6d4',
  '#8b5cf6': '#a78bfa',
  '#10b981': '#34d399',
  '#ec4899': '#f43f5e',
  '#ef4444': '#ec4899',
};

const SLATE = '#64748b';

/** On the card's own shade, so that it is light or deep with the theme. */
const tint = (colour: string, percent: number) => `color-mix(in oklab, ${colour} ${percent}%, var(--card))`;

const familyOf = (colour: string): [from: string, to: string] => {
  const to = FAMILIES[colour.toLowerCase()];
  return to ? [colour, to] : [SLATE, SLATE];
};

function categoryColorName(colour: string, subtle = false): string {
  const [from, to] = familyOf(colour).map((shade) => tint(shade, subtle ? 10 : 22));
  return `linear-gradient(135deg, ${from}, ${to})`;
}

export interface CategoryConfig extends Colours {
  icon: LucideIcon;
  label: string;
  colors: { solid: string; hover: string };
  bgGradient: string;
}

export function configDeCategoria({
  name,
  iconUrl,
  color,
  colorDark,
}: Pick<ProductCategory, 'name' | 'iconUrl' | keyof Colours>): CategoryConfig {
  const [family] = familyOf(color ?? NEUTRAL);
  return {
    icon: iconNamed(iconUrl) ?? Package,
    label: name,
    color: color || null,
    colorDark: colorDark || null,
    colors: { solid: tint(family, 16), hover: tint(family, 26) },
    bgGradient: categoryColorName(color ?? NEUTRAL),
  };
}

export type CategoryConfigs = Readonly<Record<string, CategoryConfig>>;

export const mapaDeCategorias = (categories: readonly ProductCategory[]): CategoryConfigs =>
  Object.fromEntries(categories.map((category) => [category.id, configDeCategoria(category)]));
