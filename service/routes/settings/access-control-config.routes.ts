/** The gym's settings for its access terminals. */
import { z } from 'zod';
import { MAX_RETENTION_DAYS } from '@/common/rules/access/terminal-retention';
import { readBody } from '../../core/fields';
import { changeGymConfiguration } from '../../core/gym-configuration';
import { route } from '../../core/routes';

/**
 * Whole days, with 0 and the maximum both allowed. The strict object refuses unknown keys, so no
 * other setting of the gym can be changed through this route.
 */
const settings = z.strictObject({ terminalRetentionDays: z.int().min(0).max(MAX_RETENTION_DAYS) });

export default [
  route('PATCH /access-control-config', 'settings:admin', (call) => {
    // Has to come before the write.
    const { terminalRetentionDays } = readBody(call.body, settings);
    changeGymConfiguration(call, { terminal_retention_days: terminalRetentionDays });
    return { terminalRetentionDays };
  }),
];
