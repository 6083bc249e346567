/**
 * The role preview ("Ver como") as the window's writes see it: one switch, and while it is on every write, upload and
 * outside link is refused before it leaves.
 */

export type RefusableChannel = 'rest' | 'replica' | 'upload' | 'external';

export interface RefusedWrite {
  channel: RefusableChannel;
  /** What was refused, for the log. */
  detail: string;
  /** The previewed role. */
  label: string;
}

type Remove = () => void;

let previewRoleLabel: string | null = null;
const changeListeners = new Set<(label: string | null) => void>();
const refusalListeners = new Set<(refused: RefusedWrite) => void>();

export function isPreviewActive(): boolean {
  return previewRoleLabel !== null;
}

/** Only the session store calls it, together with the bridge's own lock. Nothing or blanks end the preview. */
export function setPreviewLabel(label: string | null | undefined): void {
  const wasActive = isPreviewActive();
  previewRoleLabel = label?.trim() || null;
  if (isPreviewActive() === wasActive) return;
  tell(changeListeners, previewRoleLabel, '[Ver como] Un aviso de entrada/salida falló:');
}

/** Told when a preview begins (its role) or ends (null). */
export function onPreviewChange(listener: (label: string | null) => void): Remove {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

export function onPreviewWriteBlocked(listener: (refused: RefusedWrite) => void): Remove {
  refusalListeners.add(listener);
  return () => refusalListeners.delete(listener);
}

function tell<T>(listeners: Iterable<(value: T) => void>, value: T, failureText: string) {
  for (const listener of listeners) {
    try {
      listener(value);
    } catch (error) {
      console.error(failureText, error);
    }
  }
}

export function previewBlockedMessage(label: string | null = previewRoleLabel, channel?: RefusableChannel): string {
  const viewing = `Estás viendo la app${label ? ` como «${label}»` : ''}`;
  return channel === 'external'
    ? `${viewing}: en la vista previa no se abren el teléfono, el correo ni WhatsApp. Sal de «Ver como» para usarlos.`
    : `${viewing}: los cambios no se guardan. Sal de «Ver como» para hacerlos.`;
}

export class PreviewWriteBlockedError extends Error {
  override readonly name = 'PreviewWriteBlockedError';
  readonly code = 'PREVIEW_WRITE_BLOCKED';
  readonly channel: RefusableChannel;
  readonly detail: string;

  constructor(channel: RefusableChannel, detail: string) {
    super(previewBlockedMessage());
    this.channel = channel;
    this.detail = detail;
  }
}

/** Asked before every write: null lets it pass, an error is the refusal, already told to the user. */
export function blockWriteInPreview(channel: RefusableChannel, detail: string): PreviewWriteBlockedError | null {
  if (previewRoleLabel === null) return null;
  console.warn(`[Ver como] Escritura bloqueada (${channel}): ${detail}`);
  tell(refusalListeners, { channel, detail, label: previewRoleLabel }, '[Ver como] Un aviso de escritura falló:');
  return new PreviewWriteBlockedError(channel, detail);
}
