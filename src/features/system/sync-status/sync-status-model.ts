/** Puts the state of the sync into one tone, a short label and an explanation. */
import { formatComputerTime } from '@/common/days/computer-time';
import { cambiosNoun } from '@/common/powersync/sync-status';
import {
  type MissingChanges,
  missingChangesText,
  missingChangesTitle,
} from '@/features/system/sync-errors/public/missing-changes';
import { stuckUploadReason, stuckUploadTitle } from '@/features/system/sync-errors/public/stuck-upload-texts';
import type { StuckUpload } from '@main/bridge/types/db.types';

export interface SyncStatusInput {
  connected: boolean;
  /** Local changes that wait for their upload. */
  pendingUploads: number;
  /** Refused changes that nobody has dealt with. */
  deadLetters: number;
  lastSyncedAt: string | null;
  /** The replica holds no rows yet, or still those of whoever used this computer before. */
  awaitsOwnRows: boolean;
  /** This version is too old to upload. */
  retenidoPorVersion: boolean;
  /** The change that keeps the others from being uploaded. */
  stuckUpload?: StuckUpload | null;
  /** Lost with a damaged replica, as far as anybody knows. */
  missing?: MissingChanges;
}

export interface SyncIndicatorModel {
  tone: 'ok' | 'pending' | 'offline' | 'error' | 'retained';
  label: string;
  detail: string;
}

export function syncStatusModel(input: SyncStatusInput): SyncIndicatorModel {
  const {
    connected,
    pendingUploads,
    deadLetters,
    lastSyncedAt,
    awaitsOwnRows,
    retenidoPorVersion,
    stuckUpload,
    missing,
  } = input;
  const lastSync = lastSyncedAt
    ? `Última sincronización: ${formatComputerTime(lastSyncedAt)}`
    : 'Aún sin sincronización completa';
  const waiting = `${pendingUploads} ${cambiosNoun(pendingUploads)}`;

  // Missing and refused changes may stand for days and hold nothing up. The same page shows all three.
  if (connected && !retenidoPorVersion && pendingUploads > 0 && stuckUpload)
    return {
      tone: 'error',
      label: `Sin enviar · ${pendingUploads}`,
      detail: `${stuckUploadTitle(stuckUpload)}. ${stuckUploadReason(stuckUpload)} ${lastSync}`,
    };
  if (missing)
    return {
      tone: 'error',
      label: 'Pueden faltar cambios',
      detail: `${missingChangesTitle(missing)}. ${missingChangesText(missing)}`,
    };
  if (deadLetters > 0)
    return {
      tone: 'error',
      label: `${deadLetters} rechazado(s)`,
      detail: `El servidor rechazó ${deadLetters} ${cambiosNoun(deadLetters)}. Revísalos en Errores de sincronización.`,
    };
  if (retenidoPorVersion && pendingUploads > 0)
    return {
      tone: 'retained',
      label: `Retenido · ${pendingUploads}`,
      detail: `${waiting} guardados en esta caja y retenidos: esta versión de la app quedó por detrás de la mínima y no puede enviarlos. Se enviarán solos al actualizar; no se pierde nada. Mientras tanto no llegan los cambios de las demás cajas. Actualiza la aplicación. ${lastSync}`,
    };
  if (!connected)
    return pendingUploads > 0
      ? {
          tone: 'offline',
          label: `Sin conexión · ${pendingUploads}`,
          detail: `Sin conexión con la nube. ${waiting} en cola; se subirán al reconectar. ${lastSync}`,
        }
      : {
          tone: 'offline',
          label: 'Sin conexión',
          detail: `Sin conexión con la nube; trabajando con los datos locales. ${lastSync}`,
        };
  if (pendingUploads > 0)
    return {
      tone: 'pending',
      label: `Subiendo ${pendingUploads}…`,
      detail: `${waiting} en cola de subida. ${lastSync}`,
    };
  if (awaitsOwnRows)
    return {
      tone: 'pending',
      label: 'Recibiendo datos…',
      detail: 'Tus datos aún no llegan completos a esta computadora.',
    };
  return { tone: 'ok', label: 'Sincronizado', detail: lastSync };
}
