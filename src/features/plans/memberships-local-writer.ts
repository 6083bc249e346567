/** Writes plans and what they include into the replica, each edit as one transaction. */
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { readRows } from '@/common/replica/read-rows';
import { refusalIfGone } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { errorMessageOr, failedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlStatement } from '@main/bridge/types/db.types';
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import type { IncludedClassType, IncludedSpecialtyType } from './public/membership-plans';

/**
 * On creation the fields that are left out get defaults, such as true for isActive and false for
 * hasTrainerAccess. An update takes a partial set and applies no defaults.
 */
interface PlanFields {
  name: string;
  description?: string | null;
  price: number;
  durationDays: number;
  hasClassAccess?: boolean;
  hasTrainerAccess?: boolean;
  hasMobileAppAccess?: boolean;
  isActive?: boolean;
}

/**
 * A null monthlyLimit means unlimited, not zero or unknown.
 */
interface AccessLists {
  classAccessConfigs?: { classType: IncludedClassType; monthlyLimit: number | null }[];
  appointmentAccessConfigs?: { specialtyType: IncludedSpecialtyType; monthlyLimit: number | null }[];
}

export type MembershipPlanInput = PlanFields & AccessLists;

/**
 * A row carries either classType or specialtyType, depending on its kind; the type itself doesn't
 * enforce this.
 */
interface AccessRow {
  id: string;
  membershipId: string;
  monthlyLimit: number | null;
  classType?: IncludedClassType;
  specialtyType?: IncludedSpecialtyType;
}

/**
 * Ties together what differs between the two kinds of access, so that one set of functions serves
 * both: the list in the input, the table, and the type's name as a column and as a property.
 */
interface AccessKind {
  list: keyof AccessLists;
  table: typeof membershipClassAccess | typeof membershipAppointmentAccess;
  column: 'class_type' | 'specialty_type';
  type: 'classType' | 'specialtyType';
}

/**
 * The order matters: create and update take the mapped results apart by position, classes first
 * and appointments second.
 */
const ACCESS_KINDS: readonly AccessKind[] = [
  { list: 'classAccessConfigs', table: membershipClassAccess, column: 'class_type', type: 'classType' },
  {
    list: 'appointmentAccessConfigs',
    table: membershipAppointmentAccess,
    column: 'specialty_type',
    type: 'specialtyType',
  },
];

const planOptions = writeOptionsOf(memberships);

/**
 * The two lists are stored in tables of their own, so they must not reach the update of the plan
 * row.
 */
const fieldsOf = ({ classAccessConfigs: _, appointmentAccessConfigs: __, ...fields }: Partial<MembershipPlanInput>) =>
  fields;

/** The rows that a plan shall have, and what brings it there. Those that stay keep their id, so that they aren't doubled. */
function reconcileAccessRows(
  { list, table, type }: AccessKind,
  planId: string,
  input: AccessLists,
  existing: readonly { id: string; type: string; monthlyLimit: number | null }[],
) {
  const now = new Date().toISOString();
  const statements: SqlStatement[] = [];
  const wanted = (input[list] ?? []).map((config) => ({ ...config }) as Omit<AccessRow, 'id' | 'membershipId'>);
  const rows = wanted.map((config): AccessRow => {
    // Rows are matched by type, not by id, since the input carries no ids. With yoga 10 and
    // spinning 4 stored, a list of yoga null and zumba 2 gives an update of yoga, an insert of
    // zumba and, further down, a delete of spinning. A type whose limit is unchanged gives no
    // statement.
    const known = existing.find((row) => row.type === config[type]);
    const row = { ...config, id: known?.id ?? crypto.randomUUID(), membershipId: planId };
    if (!known) statements.push(buildInsert(table.name, { ...row, isSynced: 0, createdAt: now, updatedAt: now }));
    else if (known.monthlyLimit !== row.monthlyLimit)
      statements.push(buildUpdate(table, row.id, { monthlyLimit: row.monthlyLimit }));
    return row;
  });
  // Deletion goes by id so that duplicates disappear too: if yoga is stored twice, find() keeps
  // the first row, and the second is deleted although its type is still wanted.
  const kept = new Set(rows.map(({ id }) => id));
  for (const { id } of existing) if (!kept.has(id)) statements.push(buildDelete(table.name, id));
  return { rows, statements };
}

/**
 * The alias gives both tables the same result shape. Rows with a deleted_at are passed over, so a
 * type that was removed and is added again gets a new row.
 */
async function existingAccess({ table, column }: AccessKind, planId: string) {
  // A failed read throws: taking it for no rows would give the plan every row twice.
  const rows = await readRows(
    `SELECT id, ${column} AS type, monthly_limit FROM "${table.name}" WHERE membership_id = ? AND deleted_at IS NULL`,
    [planId],
  );
  return rows.map((row) => ({
    id: String(row.id),
    type: String(row.type),
    monthlyLimit: row.monthly_limit as number | null,
  }));
}

/** Writes what `prepare` gives, unless that fails. */
async function write<T>(failure: string, prepare: () => Promise<{ statements: SqlStatement[]; data: T }>) {
  try {
    const { statements, data } = await prepare();
    // The await keeps a rejection inside this try; returning the bare promise would let it escape
    // the catch.
    return await writeLocally(statements, data, failure);
  } catch (error) {
    // An exception from prepare, such as a failed read of the access rows, ends here before
    // anything is written. An empty error message gives way to the general text.
    return failedResult(errorMessageOr(error, failure) || failure);
  }
}

/**
 * Both lists are present in the result even when they are empty, so callers need no check for
 * undefined.
 */
type WrittenPlan<Fields> = Fields & { id: string } & Record<keyof AccessLists, AccessRow[]>;

const NOT_UPDATED = 'Failed to update membership locally';

export const membershipsLocalWriter = {
  create: (input: MembershipPlanInput): Promise<ResultEnvelope<WrittenPlan<PlanFields>, null>> =>
    write('Failed to create membership locally', async () => {
      const now = new Date().toISOString();
      // The id is made here and not by the database, so the access rows can refer to the plan
      // within the same set of statements. Without a current gym the gymId is null.
      const plan = {
        id: crypto.randomUUID(),
        gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
        name: input.name,
        description: input.description ?? null,
        price: input.price,
        durationDays: input.durationDays,
        hasClassAccess: input.hasClassAccess ?? true,
        hasTrainerAccess: input.hasTrainerAccess ?? false,
        hasMobileAppAccess: input.hasMobileAppAccess ?? false,
        isActive: input.isActive ?? true,
        isSynced: 0,
        createdAt: now,
        updatedAt: now,
      };
      const included = input.hasClassAccess ? input : { ...input, classAccessConfigs: [] };
      // A new plan has no rows yet, so the empty existing list turns every config into an insert
      // and saves a read.
      const [classes, appointments] = ACCESS_KINDS.map((kind) => reconcileAccessRows(kind, plan.id, included, []));
      // The plan comes first because the access rows refer to its id.
      return {
        statements: [
          buildInsert(memberships.name, plan, planOptions),
          ...classes!.statements,
          ...appointments!.statements,
        ],
        data: { ...plan, classAccessConfigs: classes!.rows, appointmentAccessConfigs: appointments!.rows },
      };
    }),

  /** A list that is left out leaves the plan's rows of that kind alone; an empty one removes them. */
  update: async (
    id: string,
    input: Partial<MembershipPlanInput>,
  ): Promise<ResultEnvelope<WrittenPlan<Partial<PlanFields>>, null>> =>
    (await refusalIfGone(memberships.name, id, NOT_UPDATED)) ??
    write(NOT_UPDATED, async () => {
      // Reached only if refusalIfGone had no objection; otherwise its refusal is the answer and
      // nothing is prepared.
      const fields = fieldsOf(input);
      // An empty array is truthy, so it is reconciled against the stored rows and deletes them
      // all. Only a missing list skips the read and yields no statements.
      const [classes, appointments] = await Promise.all(
        ACCESS_KINDS.map(async (kind) =>
          input[kind.list]
            ? reconcileAccessRows(kind, id, input, await existingAccess(kind, id))
            : { rows: [], statements: [] },
        ),
      );
      // For a list that was left out, the returned data holds an empty array although the plan may
      // still have such rows, so it is no full picture of the plan.
      return {
        statements: [buildUpdate(memberships, id, fields), ...classes!.statements, ...appointments!.statements],
        data: { ...fields, id, classAccessConfigs: classes!.rows, appointmentAccessConfigs: appointments!.rows },
      };
    }),

  /** Only for plans that nobody holds: the server refuses any other. */
  delete: async (id: string): Promise<ResultEnvelope<{ message: string }, unknown>> => {
    const deletion = buildDelete(memberships.name, id);
    const done = { message: 'Membership deleted' };
    const answer = await writeLocally([deletion], done, 'Failed to delete membership locally');
    // A failed answer gets an empty message as its data, so the field exists in both outcomes.
    return answer.success ? answer : { ...answer, data: { message: '' } };
  },
};
