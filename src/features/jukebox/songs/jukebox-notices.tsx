/** The small notices and labels that the jukebox's tabs share. */
import type { ReactNode } from 'react';
import { Button } from '@/common/ui/controls/button';
import { copyText } from '@/common/ui/controls/copy-text';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { Notice } from '@/common/ui/feedback/notice';

/** `what` begins the notice, as "El enlace". */
export const copyToClipboard = (text: string, what: string): Promise<boolean> =>
  copyText(text, { success: `${what}: copiado. Pégalo donde lo vayas a poner.` });

/**
 * Takes a plain string, unlike `JukeboxAlert`, whose children can hold markup.
 */
export const JukeboxNotice = ({ texto }: { texto: string }) => <Alert kind="warning">{texto}</Alert>;

export const JukeboxAlert = ({ children, action }: { children: ReactNode; action?: ReactNode }) => (
  <Alert kind="danger" action={action}>
    {children}
  </Alert>
);

/**
 * Without `detalle` the notice gets an undefined description.
 */
export const JukeboxEmptyState = ({ titulo, detalle }: { titulo: string; detalle?: string }) => (
  <Notice title={titulo} description={detalle} />
);

/**
 * The keys are the tones that `StatusPill` accepts; adding one to the union without its entry here
 * fails to compile.
 */
const TONES: Record<'ok' | 'aviso' | 'neutro', StatusTone> = { ok: 'ok', aviso: 'warning', neutro: 'off' };

/**
 * Callers name a tone in the jukebox's words, and the table turns it into the shared component's:
 * "aviso" becomes "warning".
 */
export const StatusPill = ({ tono, children }: { tono: keyof typeof TONES; children: ReactNode }) => (
  <Status tone={TONES[tono]}>{children}</Status>
);

/**
 * The handler is passed on directly, so at run time it receives whatever `Button` gives its
 * `onClick`, though its type declares no arguments.
 */
export const ConfigureButton = ({ onConfigurar }: { onConfigurar: () => void }) => (
  <Button text size="small" onClick={onConfigurar}>
    Configurar
  </Button>
);
