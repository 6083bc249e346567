/** The shopping list as text: for WhatsApp, for an e-mail, or one supplier's part of it. */
import { groupBy } from '@/common/group-by';
import { sumaConMascara } from '@/common/money/amount-side-tables';
import { roundMoney } from '@/common/money/cents';
import { formatMoney, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { compareSpanish } from '@/common/text/collation';
import { countOf } from '@/common/text/counts';
import { escaparParaWhatsApp, unidadParaWhatsApp } from '../records/whatsapp-order';
import type { PreferenciasDeLaLista } from './list-preferences';

/** A ticked product with a valid quantity. */
export interface RenglonDeLaLista {
  productId: string;
  name: string;
  quantity: number;
  unit: string | null;
  stock: number;
  supplierId: string | null;
  supplierName: string | null;
  supplierPhone: string | null;
  categoryId: string | null;
  categoryName: string | null;
  unitCost: MaybeMasked | null;
}

export interface OpcionesDelTexto extends PreferenciasDeLaLista {
  gymName: string | null;
  dateLabel: string;
  includeCost: boolean;
  /** One supplier's part: without stock or costs. */
  audience?: 'pedido';
}

export interface GrupoDelTexto {
  key: string;
  title: string | null;
  phone: string | null;
  lines: RenglonDeLaLista[];
}

const GROUPS = {
  proveedor: {
    rest: { key: 'sin-proveedor', title: 'Sin proveedor', phone: null },
    of: ({ supplierId, supplierName, supplierPhone }: RenglonDeLaLista) => ({
      key: supplierId,
      title: supplierName?.trim(),
      phone: supplierPhone?.trim() || null,
    }),
  },
  categoria: {
    rest: { key: 'sin-categoria', title: 'Sin categoría', phone: null },
    of: ({ categoryId, categoryName }: RenglonDeLaLista) => ({
      key: categoryId,
      title: categoryName?.trim(),
      phone: null,
    }),
  },
};

export function agruparRenglones(
  lines: readonly RenglonDeLaLista[],
  grouping: PreferenciasDeLaLista['groupBy'],
): GrupoDelTexto[] {
  if (grouping === 'ninguno') return lines.length > 0 ? [{ key: '', title: null, phone: null, lines: [...lines] }] : [];
  const { rest, of } = GROUPS[grouping];
  const headOf = (line: RenglonDeLaLista) => {
    const { key, title, phone } = of(line);
    return key && title ? { key, title, phone } : rest;
  };
  const isRest = ({ key }: GrupoDelTexto) => Number(key === rest.key);
  return [...groupBy(lines, (line) => headOf(line).key).values()]
    .map((group) => ({ ...headOf(group[0]), lines: group }))
    .sort((a, b) => isRest(a) - isRest(b) || compareSpanish(a.title, b.title));
}

export const productCount = (count: number): string => countOf(count, 'producto', 'productos');

/** Pieces of different units don't add up, so they are left out. */
export function resumenDeRenglones(lines: readonly RenglonDeLaLista[]): string {
  const units = new Set(lines.map(({ unit }) => unidadParaWhatsApp(unit)));
  if (units.size > 1) return productCount(lines.length);
  const [unit = 'pz'] = units;
  const pieces = lines.reduce((sum, { quantity }) => sum + Math.max(0, quantity), 0);
  return `${productCount(lines.length)} · ${unit === 'pz' ? countOf(pieces, 'pieza', 'piezas') : `${pieces} ${unit}`}`;
}

export function costoEstimado(lines: readonly RenglonDeLaLista[]): { total: MaybeMasked; missing: number } {
  const parts: MaybeMasked[] = [];
  for (const { unitCost, quantity } of lines) {
    if (isMaskedAmount(unitCost)) parts.push(unitCost);
    else if (unitCost !== null && Number.isFinite(unitCost)) parts.push(roundMoney(unitCost * Math.max(0, quantity)));
  }
  return { total: sumaConMascara(parts), missing: lines.length - parts.length };
}

export function textoDeLaLista(lines: readonly RenglonDeLaLista[], options: OpcionesDelTexto): string {
  const isWhatsApp = options.format === 'whatsapp';
  const isOrder = options.audience === 'pedido';
  const plain = (text: string) => (isWhatsApp ? escaparParaWhatsApp(text) : text);
  const bold = (text: string) => (isWhatsApp ? `*${text}*` : text);

  const gym = options.gymName?.trim();
  const title = [isOrder ? 'Pedido' : 'Lista de compras', ...(gym ? [plain(gym)] : [])].join(' · ');
  const date = `${options.dateLabel} · ${resumenDeRenglones(lines)}`;
  const head = isWhatsApp ? [`🛒 ${bold(title)}`, `📅 ${date}`] : [title, `Fecha: ${date}`];

  const productLine = ({ name, quantity, unit, stock }: RenglonDeLaLista) => {
    const left = options.includeStock && !isOrder ? ` (quedan ${Math.max(0, stock)})` : '';
    const amount = bold(`${quantity} ${unidadParaWhatsApp(unit)}`);
    return `${isWhatsApp ? '•' : '-'} ${plain(name.trim())}: ${amount}${left}`;
  };
  const body = agruparRenglones(lines, isOrder ? 'ninguno' : options.groupBy).flatMap((group) => [
    '',
    ...(group.title ? [bold(plain(group.title))] : []),
    ...group.lines.map(productLine),
  ]);

  const closing: string[] = [];
  const cost = costoEstimado(lines);
  if (options.includeCost && !isOrder && !isMaskedAmount(cost.total)) {
    const missing = cost.missing > 0 ? ` (${productCount(cost.missing)} sin costo registrado)` : '';
    closing.push(`${isWhatsApp ? '💰 ' : ''}Costo estimado: ${formatMoney(cost.total)}${missing}`);
  }
  const note = options.note.trim();
  if (note) closing.push(`${isWhatsApp ? '📝 ' : 'Nota: '}${note}`);
  return [...head, ...body, ...(closing.length > 0 ? ['', ...closing] : [])].join('\n');
}
