/** Short notices at the edge of the window, from anywhere in the program: one line of what happened, one of what to do. */
import { Toast as Base } from '@base-ui/react/toast';
import type { ReactNode } from 'react';

export type ToastKind = 'plain' | 'success' | 'info' | 'warning' | 'error' | 'loading';

export interface ToastOptions {
  description?: ReactNode;
  /** Milliseconds until it leaves; `Infinity` keeps it until it is closed. */
  duration?: number;
  /** A notice with the id of one that is shown takes its place. */
  id?: string;
  action?: { label: string; onClick: () => void };
  onDismiss?: () => void;
}

export const TOASTS_AT_ONCE = 4;

export const toastManager = Base.createToastManager();

interface SharedWarning {
  id: string;
  /** Whether a notice's title or description reports this warning. */
  isAbout: (text: string) => boolean;
}

let sharedWarning: SharedWarning | null = null;

/** Until the returned function is called, every notice about one matter is the same warning, whoever shows it. */
export function shareWarning(warning: SharedWarning): () => void {
  sharedWarning = warning;
  return () => (sharedWarning = null);
}

function show(kind: ToastKind, title: ReactNode, options: ToastOptions = {}): string {
  const { description, id } = options;
  if (!sharedWarning || ![title, description].some((text) => typeof text === 'string' && sharedWarning?.isAbout(text)))
    return add(kind, title, options);
  // The notice that this one was to replace, such as "Imprimiendo".
  if (id && id !== sharedWarning.id) toastManager.close(id);
  return add('warning', title, { description, id: sharedWarning.id });
}

/** All notices, oldest first. Beyond `TOASTS_AT_ONCE`, the oldest ones are hidden until others have gone. */
let open: string[] = [];
/** Those that only tell of something done, by their latest text, oldest first. */
let confirmations: string[] = [];

/** For a change of user: money to be given back to a customer was the last one's to give. */
export function closeNotices(): void {
  for (const id of open) toastManager.close(id);
}

/** For a toaster that goes away: its notices never close. */
export function forgetNotices(): void {
  open = [];
  confirmations = [];
}

/**
 * Hundreds of hidden notices would stall the window, as when a terminal delivers the entries of an hour at once. Beyond
 * what can be seen, a confirmation takes the place of the oldest one that shows. Not of the only one: that may have come
 * a moment ago, unread.
 */
function idOf(kind: ToastKind, { id, action, onDismiss }: ToastOptions): string {
  if (id) return id;
  if (action || onDismiss || (kind !== 'success' && kind !== 'info')) return crypto.randomUUID();
  const shown = open.slice(-TOASTS_AT_ONCE);
  const [oldest, another] = confirmations.filter((one) => shown.includes(one));
  const own = shown.length === TOASTS_AT_ONCE && oldest && another ? oldest : crypto.randomUUID();
  confirmations = [...confirmations.filter((one) => one !== own), own];
  return own;
}

const SAME_MOMENT_MS = 100;
let latest = { text: '', id: '', at: -Infinity };

/** Both presses of a double click end in the same outcome, which their screen then reports twice. */
function withoutEcho(text: string, newId: () => string): string {
  const at = performance.now();
  const isEcho = text === latest.text && at - latest.at < SAME_MOMENT_MS;
  latest = { text, id: isEcho ? latest.id : newId(), at };
  return latest.id;
}

function add(kind: ToastKind, title: ReactNode, options: ToastOptions): string {
  const { description, duration, action, onDismiss } = options;
  const isText = [title, description ?? ''].every((part) => typeof part === 'string');
  const newId = () => idOf(kind, options);
  const id =
    isText && !options.id && !action ? withoutEcho(JSON.stringify([kind, title, description]), newId) : newId();
  if (!open.includes(id)) open.push(id);
  const stays = duration === Infinity || (duration === undefined && kind === 'loading');
  return toastManager.add({
    id,
    type: kind,
    title,
    description,
    timeout: stays ? 0 : duration,
    priority: kind === 'error' ? 'high' : 'low',
    actionProps: action && {
      children: action.label,
      // Closed first: the action may show its own notice in the place of this one.
      onClick: () => {
        toastManager.close(id);
        action.onClick();
      },
    },
    onClose() {
      open = open.filter((one) => one !== id);
      confirmations = confirmations.filter((one) => one !== id);
      onDismiss?.();
    },
  });
}

const of = (kind: ToastKind) => (title: ReactNode, options?: ToastOptions) => show(kind, title, options);

export const toast = Object.assign(of('plain'), {
  success: of('success'),
  info: of('info'),
  warning: of('warning'),
  error: of('error'),
  loading: of('loading'),
  dismiss: (id?: string) => toastManager.close(id),
});
