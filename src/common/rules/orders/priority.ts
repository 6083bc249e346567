/** The priorities of purchase and maintenance orders, and how long an order of each may wait for its provider. */
import { branches } from '@main/powersync/tables/gym.tables';

/** In the order of every menu and settings list. */
export const PRIORIDADES_DE_ORDEN = ['HIGH', 'NORMAL', 'LOW'] as const;
export type PrioridadDeOrden = (typeof PRIORIDADES_DE_ORDEN)[number];

export const ETIQUETAS_DE_PRIORIDAD: Record<PrioridadDeOrden, string> = { HIGH: 'Alta', NORMAL: 'Normal', LOW: 'Baja' };

export const PISTAS_DE_PRIORIDAD: Record<PrioridadDeOrden, string> = {
  HIGH: 'Equipo fuera de servicio, un faltante para hoy',
  NORMAL: 'La mayoría de las órdenes y pedidos',
  LOW: 'Preventivos y reposición sin prisa',
};

const RANKS: Record<PrioridadDeOrden, number> = { LOW: 0, NORMAL: 1, HIGH: 2 };

const isPriority = (value: unknown): value is PrioridadDeOrden => PRIORIDADES_DE_ORDEN.some((known) => known === value);

export const normalizarPrioridad = (value: unknown): PrioridadDeOrden => (isPriority(value) ? value : 'NORMAL');

/** The priority as a word inside a sentence: "alta". */
export const priorityWord = (priority: PrioridadDeOrden): string => ETIQUETAS_DE_PRIORIDAD[priority].toLowerCase();

/** The log line for the data of a PRIORITY_CHANGED event. */
export function fraseDeCambioDePrioridad({ from, to }: { from?: unknown; to?: unknown }) {
  if (!isPriority(to)) return { frase: 'cambió la prioridad', subio: false };
  const subio = RANKS[to] > RANKS[normalizarPrioridad(from)];
  return { frase: `${subio ? 'subió' : 'bajó'} la prioridad a ${priorityWord(to)}`, subio };
}

/** The minutes without attention from which an order is amber and red. */
export type UmbralesDeRespuesta = Record<PrioridadDeOrden, { warningMinutes: number; criticalMinutes: number }>;

const { columns } = branches;

export const UMBRALES_DE_RESPUESTA_POR_OMISION: UmbralesDeRespuesta = {
  HIGH: {
    warningMinutes: columns.response_high_warning_minutes.default,
    criticalMinutes: columns.response_high_critical_minutes.default,
  },
  NORMAL: {
    warningMinutes: columns.response_normal_warning_minutes.default,
    criticalMinutes: columns.response_normal_critical_minutes.default,
  },
  LOW: {
    warningMinutes: columns.response_low_warning_minutes.default,
    criticalMinutes: columns.response_low_critical_minutes.default,
  },
};

export type BranchResponseLimits = {
  [Field in `response${'High' | 'Normal' | 'Low'}${'Warning' | 'Critical'}Minutes`]?: number | null;
};

/** Each field has its own fallback: a branch row that was replicated before these columns existed holds nulls. */
export function umbralesDeRespuesta(branch: BranchResponseLimits | null | undefined): UmbralesDeRespuesta {
  const limits = (priority: PrioridadDeOrden, field: 'High' | 'Normal' | 'Low') => {
    const defaults = UMBRALES_DE_RESPUESTA_POR_OMISION[priority];
    return {
      warningMinutes: branch?.[`response${field}WarningMinutes`] ?? defaults.warningMinutes,
      criticalMinutes: branch?.[`response${field}CriticalMinutes`] ?? defaults.criticalMinutes,
    };
  };
  return { HIGH: limits('HIGH', 'High'), NORMAL: limits('NORMAL', 'Normal'), LOW: limits('LOW', 'Low') };
}
