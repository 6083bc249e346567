/** Entries to the gym, which also update a member's visit counters. */
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { countVisit } from '../../books/visits';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns } from '../../core/fields';
import { createRow } from '../../core/resources';
import { route } from '../../core/routes';

const entryFields = fieldsOf(
  gymAccessLogs,
  'id userId visitorName branchId entryTime exitTime accessType verifiedBy notes',
);

export default [
  route('POST /gym-access-logs', 'any-staff', (call) => {
    const row = readFields(call.body, entryFields);
    requireColumns(row, entryFields);
    // Both sides are negated to compare presence: the test is true when both are given or both are
    // missing. An empty string counts as missing.
    if (!row.user_id === !row.visitor_name) throw new Refusal(400, ['either userId or visitorName must be given']);
    const { record, isNew } = createRow(call, gymAccessLogs, row);
    // An entry that was already stored is answered again without counting the visit twice.
    if (isNew) countVisit(call, row);
    return record;
  }),
];
