/** The players among which staff choose the one whose song members see. */
import type { NowPlayingSource, NowPlayingStatus } from '@main/bridge/types/now-playing.types';

export interface SourceOption extends NowPlayingSource {
  /** False for the chosen player while it is closed. */
  abierta: boolean;
}

export function sourceOptions(
  sources: readonly NowPlayingSource[],
  { config: { sourceAppId }, sourceLabel }: Pick<NowPlayingStatus, 'config' | 'sourceLabel'>,
): SourceOption[] {
  const open = sources.map((source) => ({ ...source, abierta: true }));
  if (!sourceAppId || sources.some(({ appId }) => appId === sourceAppId)) return open;
  const closed = { appId: sourceAppId, label: sourceLabel || sourceAppId, playing: false, title: '', artist: '' };
  return [{ ...closed, abierta: false }, ...open];
}

export function sourceDetailText({ abierta, playing, title, artist }: Omit<SourceOption, 'appId' | 'label'>): string {
  if (!abierta) return 'No está abierta en este momento.';
  if (!title) return playing ? 'Reproduciendo.' : 'Abierta, sin reproducir.';
  return `${playing ? 'Sonando' : 'En pausa'}: ${[title, artist].filter(Boolean).join(' — ')}`;
}

/** There any video that somebody opens at the desk would count as the gym's music. */
export const isBrowserTabsSource = (label: string | null): boolean => label?.endsWith('· pestañas') ?? false;

export function nowPlayingSummary({ config, sourceLabel }: Pick<NowPlayingStatus, 'config' | 'sourceLabel'>): string {
  if (!config.enabled) return 'Apagado';
  return config.sourceAppId
    ? `Encendido · ${sourceLabel || 'sin nombre'}`
    : 'Encendido · falta elegir de dónde se toma la música';
}
