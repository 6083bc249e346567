/** The gym's settings for its access terminals. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { MAX_RETENTION_DAYS } from '@/common/rules/access/terminal-retention';
import { gymConfigurations } from '@main/powersync/tables/gym.tables';
import { readBody } from '../../core/fields';
import { changeRow, createRow } from '../../core/resources';
import { route } from '../../core/routes';

const settings = z.strictObject({ terminalRetentionDays: z.int().min(0).max(MAX_RETENTION_DAYS) });

export default [
  route('PATCH /access-control-config', 'settings:admin', (call) => {
    const { terminalRetentionDays } = readBody(call.body, settings);
    const { gymId } = call.session;
    const current = call.store.get<{ id: string }>(
      'SELECT id FROM "GYM_CONFIGURATIONS" WHERE gym_id = ? AND deleted_at IS NULL ORDER BY updated_at DESC',
      gymId,
    );
    const changes = { terminal_retention_days: terminalRetentionDays };
    if (current) changeRow(call, gymConfigurations, current.id, changes);
    else createRow(call, gymConfigurations, { id: randomUUID(), gym_id: gymId, ...changes });
    return { terminalRetentionDays };
  }),
];
