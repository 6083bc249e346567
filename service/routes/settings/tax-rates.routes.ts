/** The VAT of the gym and of each branch. A rate that a person saved counts as confirmed. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { TAX_FACTORS } from '@main/powersync/tables/enums';
import { taxRates } from '@main/powersync/tables/gym.tables';
import { readBody, requireOnly } from '../../core/fields';
import { changeRow, createRow, deleteRow, requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';

const RIGHT = 'settings.branch_config.save';

const taxRate = z.strictObject({
  name: z.string().trim().min(1),
  rate: z.number().min(0).max(1),
  factorType: z.enum(TAX_FACTORS),
  branchId: z.uuid().optional(),
  description: z.string().optional(),
});

const newTaxRate = taxRate.extend({ taxType: z.literal('VAT') });

const columnsOf = ({ clock }: Call, given: z.output<typeof taxRate>) => ({
  name: given.name,
  rate: given.rate,
  factor_type: given.factorType,
  branch_id: given.branchId ?? null,
  description: given.description ?? null,
  confirmed_at: clock.iso(),
});

/** Among the rates of one branch, or of the whole gym, the default is the one that is charged. */
function makeDefault(call: Call, id: string) {
  const { branch_id } = requireOwn(call, taxRates, id);
  const others = call.store.all<{ id: string }>(
    'SELECT id FROM tax_rates WHERE gym_id = ? AND branch_id IS ? AND is_default = 1 AND id <> ?',
    call.session.gymId,
    branch_id ?? null,
    id,
  );
  for (const other of others) call.store.update(taxRates, other.id, { is_default: false });
  return changeRow(call, taxRates, id, { is_default: 1 });
}

export default [
  // Two desks may each create the first rate of a branch: the later one holds.
  route('POST /tax-rates', RIGHT, (call) => {
    const given = readBody(call.body, newTaxRate);
    const id = randomUUID();
    createRow(call, taxRates, { id, tax_type: given.taxType, ...columnsOf(call, given) });
    return makeDefault(call, id);
  }),
  route('PUT /tax-rates/:id', RIGHT, (call) =>
    changeRow(call, taxRates, call.params.id!, columnsOf(call, readBody(call.body, taxRate))),
  ),
  route('PATCH /tax-rates/:id/set-default', RIGHT, (call) => {
    requireOnly(call.body);
    return makeDefault(call, call.params.id!);
  }),
  route('DELETE /tax-rates/:id', RIGHT, (call) => deleteRow(call, taxRates, call.params.id!)),
];
