/** The gym's branches, and what each of them charges. */
import { z } from 'zod';
import {
  MAX_CARD_COMMISSION_RATE,
  MAX_EXPIRATION_WARNING_DAYS,
  MAX_OCCUPANCY_LIMIT,
  MAX_RESPONSE_MINUTES,
  MAX_VISIT_CREDITS,
} from '@/common/rules/settings/branch-limits';
import { branches } from '@main/powersync/tables/gym.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields } from '../../core/fields';
import { changeRow } from '../../core/resources';
import { type Call, route } from '../../core/routes';

const pesos = z.number().min(0);
const days = z.int().min(0);
/**
 * Holds for each response time alone. With the pair rule below, a request that sets both times of
 * a pair needs a critical time of at least 2.
 */
const minutes = z.int().min(1).max(MAX_RESPONSE_MINUTES);

/**
 * Strict and partial together: a body may carry a subset of these fields but no others, so a
 * branch's name is refused here. The occupancy and the top-up commission can be cleared with null;
 * the other fields take a number or are left out.
 */
const feeConfig = z
  .strictObject({
    inscriptionAmount: pesos,
    annualMaintenanceAmount: pesos,
    expirationWarningDays: z.int().min(1).max(MAX_EXPIRATION_WARNING_DAYS),
    loyaltyGracePeriodDays: days,
    cardCommissionRate: z.number().min(0).max(MAX_CARD_COMMISSION_RATE),
    visitPrice: pesos,
    visitCreditsPerPurchase: z.int().min(1).max(MAX_VISIT_CREDITS),
    maintenanceCriticalDays: days,
    maintenanceWarningDays: days,
    maxOccupancy: z.int().min(1).max(MAX_OCCUPANCY_LIMIT).nullable(),
    topupCommissionRate: z.number().min(0).max(100).nullable(),
    responseHighWarningMinutes: minutes,
    responseHighCriticalMinutes: minutes,
    responseNormalWarningMinutes: minutes,
    responseNormalCriticalMinutes: minutes,
    responseLowWarningMinutes: minutes,
    responseLowCriticalMinutes: minutes,
  })
  .partial();

type FeeField = keyof typeof feeConfig.shape;

/**
 * Built from the keys of the schema, so that the accepted fields and the ones written to the row
 * cannot drift apart.
 */
const feeFields = fieldsOf(branches, Object.keys(feeConfig.shape).join(' '));

/**
 * The second field of a pair must be strictly above the first. Mind the direction: critical is the
 * lower one for maintenance days but the higher one for response times.
 */
const ORDERED_FIELDS: readonly [lower: FeeField, higher: FeeField][] = [
  ['maintenanceCriticalDays', 'maintenanceWarningDays'],
  ['responseHighWarningMinutes', 'responseHighCriticalMinutes'],
  ['responseNormalWarningMinutes', 'responseNormalCriticalMinutes'],
  ['responseLowWarningMinutes', 'responseLowCriticalMinutes'],
];

/**
 * Writes first and judges the resulting row afterwards, so a refusal has to undo the write: this
 * relies on the thrown Refusal rolling back the call's changes. For example, with 10 warning days
 * stored, a body with just 10 critical days ends in 10 <= 10 and a 400, while 9 critical days
 * pass.
 */
function saveFeeConfig(call: Call) {
  const saved = changeRow(call, branches, call.params.id!, readFields(readBody(call.body, feeConfig), feeFields));
  // Checked on the stored row: a body may carry only one of a pair.
  for (const [lower, higher] of ORDERED_FIELDS)
    if (Number(saved[higher]) <= Number(saved[lower])) throw new Refusal(400, [`${higher} must be above ${lower}`]);
  return saved;
}

// Access keys, not pairs: whoever edits the calendar or the tasks holds the same "settings" pairs.
export default [
  ...crudRoutes({
    path: '/branches',
    table: branches,
    rights: {
      create: 'settings.branches.create',
      update: 'settings.branches.edit',
      delete: 'settings.branches.delete',
    },
    fields: 'name address phone email schedule isActive',
  }),
  route('PATCH /branches/:id/fee-config', 'settings.branch_config.save', saveFeeConfig),
];
