/** The message with which a supplier without a portal receives an order. */
import { countOf } from '@/common/text/counts';

/** Look-alikes, so that a name can't switch on bold, italics or strike-through. */
const FORMATTING: Readonly<Record<string, string>> = { '*': '∗', _: '‗', '~': '∼' };

export const escaparParaWhatsApp = (text: string): string => text.replace(/[*_~]/g, (mark) => FORMATTING[mark]!);

export const unidadParaWhatsApp = (unit: string | null | undefined): string => unit?.trim().toLowerCase() || 'pz';

/** Where the text can be copied beside it. */
export const ORDER_TOO_LONG = 'Pedido largo para un enlace de WhatsApp: usa Copiar.';

export interface PedidoParaWhatsApp {
  gimnasio: string | null;
  folio: string;
  sucursal: string | null;
  renglones: readonly { nombre: string; cantidad: number; unidad: string | null }[];
  nota: string | null;
}

const written = (text: string | null) => escaparParaWhatsApp(text?.trim() ?? '');

export function mensajeDePedidoWhatsApp({ gimnasio, folio, sucursal, renglones, nota }: PedidoParaWhatsApp): string {
  const gym = written(gimnasio);
  const branch = written(sucursal);
  const note = written(nota);
  const pieces = renglones.reduce((total, { cantidad }) => total + cantidad, 0);
  return [
    `🛒 *Pedido ${folio}${gym && ` · ${gym}`}*`,
    `${countOf(renglones.length, 'producto', 'productos')} · ${countOf(pieces, 'pieza', 'piezas')}`,
    ...(branch ? [`📍 Entregar en: ${branch}`] : []),
    '',
    ...renglones.map(
      ({ nombre, cantidad, unidad }) => `• ${written(nombre)}: *${cantidad} ${unidadParaWhatsApp(unidad)}*`,
    ),
    ...(note ? ['', `📝 ${note}`] : []),
  ].join('\n');
}
