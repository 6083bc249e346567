/** How the states of a row are named and drawn. */
import { CircleCheck, CircleMinus, CircleX, Copy, TriangleAlert } from 'lucide-react';
import type { ComponentProps } from 'react';
import type { EstadoDeFila } from '../checks/product-rows';
import type { EstadisticasDeRevision } from '../checks/review-pass';
import { InsigniaDeImportacion } from './import-badge';

/**
 * Tone and icon take their types from the badge, so the table below cannot name a tone that the
 * badge does not know.
 */
interface EtiquetaDeEstado extends Pick<ComponentProps<typeof InsigniaDeImportacion>, 'tono' | 'icono'> {
  /**
   * For the badge of a single row.
   */
  etiqueta: string;
  /** Of its filter. */
  plural: string;
  /**
   * Ties the state to its count in the statistics, whose keys are spelled differently: `valida` is
   * counted under `validas`.
   */
  conteo: keyof EstadisticasDeRevision;
}

/** In the order of the filters. */
export const ETIQUETAS_DE_ESTADO: Record<EstadoDeFila, EtiquetaDeEstado> = {
  valida: { etiqueta: 'Lista', plural: 'Listas', conteo: 'validas', tono: 'ok', icono: <CircleCheck /> },
  advertencia: {
    etiqueta: 'Con aviso',
    plural: 'Con aviso',
    conteo: 'advertencias',
    tono: 'aviso',
    icono: <TriangleAlert />,
  },
  error: { etiqueta: 'Con error', plural: 'Con error', conteo: 'errores', tono: 'peligro', icono: <CircleX /> },
  'posible-duplicado': {
    etiqueta: '¿Duplicado?',
    plural: '¿Duplicadas?',
    conteo: 'posiblesDuplicados',
    tono: 'aviso',
    icono: <Copy />,
  },
  'ya-existe': {
    etiqueta: 'Ya existe',
    plural: 'Ya existen',
    conteo: 'yaExisten',
    tono: 'neutro',
    icono: <CircleMinus />,
  },
};

/**
 * The lookup needs no fallback: `Record` demands an entry for each state, so a state added to
 * `EstadoDeFila` does not compile until it is named and drawn here.
 */
export function InsigniaDeEstado({ estado }: { estado: EstadoDeFila }) {
  const { tono, icono, etiqueta } = ETIQUETAS_DE_ESTADO[estado];
  return (
    <InsigniaDeImportacion tono={tono} icono={icono}>
      {etiqueta}
    </InsigniaDeImportacion>
  );
}
