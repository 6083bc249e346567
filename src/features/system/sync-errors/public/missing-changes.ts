/** The replica was damaged, and part of what this computer hadn't sent yet couldn't be read any more. */
import { formatComputerTime } from '@/common/days/computer-time';
import { DEAD_LETTER_TABLE } from '@/common/powersync/dead-letters';
import { useRecord } from '@/common/replica/use-rows';

export interface MissingChanges {
  id: string;
  /** The last sync before the damage; null when unknown. */
  since: string | null;
  /** Where the damaged replica was kept. */
  file: string;
}

const READ_OLDEST = `SELECT id, created_at AS since, error_message AS file FROM ${DEAD_LETTER_TABLE}
  WHERE status = 'missing' AND deleted_at IS NULL ORDER BY id LIMIT 1`;

/** Undefined when there are none, and until known. */
export const useMissingChanges = (): MissingChanges | undefined =>
  useRecord<MissingChanges>(['sync', 'missing-changes'], READ_OLDEST).data ?? undefined;

export const missingChangesTitle = ({ since }: MissingChanges): string =>
  `Pueden faltar cambios hechos en esta computadora${since ? ` desde el ${formatComputerTime(since)}` : ''}`;

export const missingChangesText = ({ file }: MissingChanges): string =>
  `Su base de datos se dañó y una parte no se pudo leer. Revisa las ventas y los cortes de ese tiempo. El archivo dañado se guardó en ${file}; soporte puede necesitarlo.`;
