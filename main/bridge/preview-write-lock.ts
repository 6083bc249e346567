/** Stops every declared write in the window while the desk is shown as another role. */
import type { FailureEnvelope } from './envelope';

export interface PreviewWriteLock {
  set(label: unknown): void;
  /** The refusal for a call on this channel, or null when it may go on. */
  refusalOf(channel: string): FailureEnvelope<never> | null;
  /** Marks a channel as one that a preview must not use, under whichever name it is called. */
  addWriteChannel(channel: string): void;
}

export function createPreviewWriteLock(): PreviewWriteLock {
  const writeChannels = new Set<string>();
  let label: string | null = null;

  return {
    set(next) {
      label = (typeof next === 'string' && next.trim()) || null;
    },
    addWriteChannel(channel) {
      writeChannels.add(channel);
    },
    refusalOf(channel) {
      if (label === null || !writeChannels.has(channel)) return null;
      console.warn(`[Ver como] Escritura bloqueada en el puente: ${channel}`);
      return {
        success: false,
        error: {
          code: 'PREVIEW_WRITE_BLOCKED',
          message: `Estás viendo la app como «${label}»: los cambios no se guardan. Sal de «Ver como» para hacerlos.`,
          channel,
        },
      };
    },
  };
}
