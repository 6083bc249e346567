/** Recurring classes. Each change of one is a change of its coming sessions. */
import { z } from 'zod';
import { minutesOfTime } from '@/common/days/clock-times';
import { WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import { classTemplates } from '@main/powersync/tables/schedule.tables';
import { deleteSessions, pauseSessions, planSessions } from '../../books/class-sessions';
import { Refusal } from '../../core/errors';
import { changeFields, newRowFields, readBody, readFields, requireColumns, requireOnly } from '../../core/fields';
import { changeRow, createRow, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { route, type Call, type Route } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';

type Template = RowOf<typeof classTemplates>;

/**
 * Left out of both field lists, so a body cannot set them. The status changes through the pause
 * and resume routes.
 */
const SET_HERE = ['lastGeneratedDate', 'status'];
const newFields = newRowFields(classTemplates, ...SET_HERE);
const changedFields = changeFields(classTemplates, ...SET_HERE);

const lists = z.object({
  equipment: z.array(z.string()).nullish(),
  weekDays: z.array(z.enum(WEEKDAY_KEYS)).nullish(),
});

function readTemplate(body: Record<string, unknown>, fields: typeof newFields): Row {
  const row = readFields(body, fields);
  // The result is dropped: this only refuses lists of the wrong shape, such as a weekday 'lunes'.
  // The row itself comes from readFields.
  readBody(body, lists);
  return row;
}

/**
 * Judges the whole stored class rather than the body, because a change may send just one of
 * several fields that depend on each other. A new startTime of 18:00 alone would clash with a
 * stored endTime of 10:00.
 */
function requireSound({ name, ...template }: Template): void {
  // Every rule is worked out, so one answer can name several faults. From 23:30 to 00:30 breaks
  // the time rule, as 30 minutes is less than 1410: a class cannot run past midnight. From 09:00
  // to 10:00 the duration must be 600 - 540 = 60. Days are compared as text, which works for
  // year-month-day. Weekdays are stored as JSON, and null counts as an empty list.
  const rules: [isBroken: boolean, text: string][] = [
    [!name?.trim(), 'name should not be empty'],
    [minutesOfTime(template.end_time!) <= minutesOfTime(template.start_time!), 'endTime must be later than startTime'],
    [
      template.duration !== minutesOfTime(template.end_time!) - minutesOfTime(template.start_time!),
      'duration must be the minutes from startTime to endTime',
    ],
    [template.max_capacity! < 1, 'maxCapacity must not be less than 1'],
    [template.class_price! < 0, 'classPrice must not be less than 0'],
    [
      template.end_date !== null && template.end_date < template.start_date!,
      'endDate must not be earlier than startDate',
    ],
    [
      ['weekly', 'biweekly'].includes(template.frequency!) && JSON.parse(template.week_days ?? '[]').length === 0,
      'weekDays should not be empty',
    ],
  ];
  const faults = rules.flatMap(([isBroken, text]) => (isBroken ? [text] : []));
  if (faults.length > 0) throw new Refusal(400, faults);
}

const requireTemplate = (call: Call) => requireOwn(call, classTemplates, call.params.id!) as Template;

function answerWith(call: Call, id: string) {
  return recordOf(classTemplates, call.store.find(classTemplates, id)!);
}

/** A paused class gets its sessions when it is resumed. */
function replan(call: Call, id: string) {
  const template = call.store.find(classTemplates, id)!;
  // The row has already been written when this check runs. A refusal therefore relies on the throw
  // undoing the call's writes, so it must not be caught on the way.
  requireSound(template);
  if (template.status === 'active') planSessions(call, template);
  return answerWith(call, id);
}

/** Repeating it changes nothing: the first answer may have been lost. */
const switchRoute = (verb: 'pause' | 'resume', from: 'active' | 'paused', to: 'active' | 'paused'): Route =>
  route(`POST /class-templates/:id/${verb}`, 'classes:update', (call) => {
    requireOnly(call.body);
    const template = requireTemplate(call);
    // Comes first so that a repeated pause or resume gets a normal answer. What is then neither
    // the target nor the starting status is refused below.
    if (template.status === to) return answerWith(call, template.id);
    if (template.status !== from) throw new Refusal(409, 'Esta clase está archivada.');
    call.store.update(classTemplates, template.id, { status: to });
    if (verb === 'pause') pauseSessions(call, template);
    else planSessions(call, template);
    return answerWith(call, template.id);
  });

export default [
  route('POST /class-templates', 'classes:create', (call) => {
    const row = readTemplate(call.body, newFields);
    requireColumns(row, newFields);
    // A repeated creation returns the recorded class and plans nothing again.
    const known = findOwn(call, classTemplates, String(row.id));
    if (known) return recordOf(classTemplates, known);
    createRow(call, classTemplates, row);
    return replan(call, String(row.id));
  }),
  route('PATCH /class-templates/:id', 'classes:update', (call) => {
    const changes = readTemplate(call.body, changedFields);
    const { id } = requireTemplate(call);
    changeRow(call, classTemplates, id, changes);
    return replan(call, id);
  }),
  route('DELETE /class-templates/:id', 'classes:delete', (call) => {
    const template = findOwn(call, classTemplates, call.params.id!) as Template | undefined;
    // The sessions go before the class does. For an unknown or already deleted class this step is
    // skipped, and deleteRow alone decides the answer.
    if (template && !template.deleted_at) deleteSessions(call, template);
    return deleteRow(call, classTemplates, call.params.id!);
  }),
  switchRoute('pause', 'active', 'paused'),
  switchRoute('resume', 'paused', 'active'),
];
