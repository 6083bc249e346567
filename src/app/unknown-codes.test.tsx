/** Forms of rows from a newer server, with codes that this version doesn't know. */
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, field, press } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { InstructorFormPage } from '@/features/classes/instructors/instructor-form-page';
import { CorporateAgreementDetailPage } from '@/features/engagement/agreements/detail/agreement-detail-page';
import { ChallengesPage } from '@/features/engagement/challenges/list/challenges-page';
import { EditExpenseDialog } from '@/features/finance/expenses/form/edit-expense-dialog';
import { useExpenseDetailQuery } from '@/features/finance/expenses/public/use-expenses';
import { MembershipsAdminPage } from '@/features/plans/memberships-admin-page';
import { TasksAdminPage } from '@/features/tasks/admin/tasks-admin-page';
import type { UnknownCode } from '@main/powersync/tables/define-table';

/**
 * The cast is needed because columns of codes don't take a plain string. The same text then serves
 * as what to look for on the screen.
 */
const NEWER = 'NEWER_CODE' as UnknownCode;

/**
 * The dialog takes a loaded expense, not an id, so this reads row 'e' of the test's data and draws
 * nothing until it arrives.
 */
function Expense() {
  const { data } = useExpenseDetailQuery('e');
  return data && <EditExpenseDialog expense={data} onClose={() => {}} />;
}

/**
 * One case: the rows to start from, the way to the form, and the single field to change there.
 */
interface EditedRow {
  what: string;
  screen: ReactNode;
  rows: TestRows;
  /** Opens the form; a menu first, where the button is in one. */
  open?: string[];
  /** How often the form shows the code. */
  shown: number;
  /**
   * The label finds the field to fill; the column is where its new text must turn up in the write.
   */
  edit: [label: string, column: string];
  save: string;
}

beforeEach(() => {
  // Keeps warnings out of the test output; nothing here checks them.
  vi.spyOn(console, 'warn').mockReturnValue();
  installFakeServer({});
});

// `shown` matches the codes in the form: the challenge has three (`metric`, `kind`,
// `requires_validation`), the task template four. A form that dropped one, or showed some default
// in its place, would fall short of the number.
test.each<EditedRow>([
  {
    what: 'a challenge',
    screen: <ChallengesPage />,
    rows: {
      gymChallenges: [
        {
          title: 'Marzo',
          metric: NEWER,
          goal: 20,
          kind: NEWER,
          requires_validation: NEWER,
          starts_at: '2999-03-01 06:00:00Z',
          ends_at: '2999-04-01 06:00:00Z',
        },
      ],
    },
    open: ['Editar'],
    shown: 3,
    edit: ['Título', 'title'],
    save: 'Guardar cambios',
  },
  {
    what: 'an agreement',
    screen: <CorporateAgreementDetailPage id="a" />,
    rows: {
      corporateAgreements: [
        { id: 'a', name: 'X', code: 'X', benefit_type: NEWER, inscription_benefit: NEWER, applies_to_inscriptions: 1 },
      ],
    },
    open: ['Editar'],
    shown: 2,
    edit: ['Empresa *', 'name'],
    save: 'Guardar',
  },
  {
    what: 'a task template',
    screen: <TasksAdminPage />,
    rows: {
      taskTemplates: [
        {
          title: 'Barrer',
          priority: NEWER,
          color: NEWER,
          recurrence_type: NEWER,
          recurrence_days: [2],
          assignment_type: NEWER,
          assigned_role_id: 'r',
          start_date: '2026-01-05',
        },
      ],
    },
    open: ['Editar «Barrer»'],
    shown: 4,
    edit: ['Título *', 'title'],
    save: 'Guardar cambios',
  },
  {
    what: 'an expense',
    screen: <Expense />,
    rows: {
      expenses: [{ id: 'e', concept: 'Focos', amount: 9, category: NEWER, payment_method: NEWER, date: '2026-03-09' }],
    },
    shown: 2,
    edit: ['Concepto *', 'concept'],
    save: 'Guardar Cambios',
  },
  {
    what: 'an instructor',
    screen: <InstructorFormPage id="i" />,
    rows: {
      users: [{ id: 'u', name: 'Iris', email: 'iris@x.mx' }],
      instructors: [{ id: 'i', user_id: 'u', status: NEWER }],
    },
    shown: 1,
    edit: ['Biografia', 'bio'],
    save: 'Guardar',
  },
  {
    what: 'a plan',
    screen: <MembershipsAdminPage />,
    rows: {
      memberships: [{ id: 'p', name: 'Plus', price: 500, duration_days: 30, has_class_access: true }],
      membershipClassAccess: [{ membership_id: 'p', class_type: NEWER, monthly_limit: 4 }],
    },
    open: ['Abrir menú de acciones de la membresía', 'Editar'],
    shown: 1,
    edit: ['Nombre', 'name'],
    save: 'Guardar Cambios',
  },
])('$what shows them in its form, and an edit of something else leaves them alone', async (row) => {
  const { replica } = await renderScreen(row.screen, { rows: row.rows });
  // Without `open` both names are undefined and the form is taken to be on the screen already, as
  // for the expense. One name is a button to press; with two, as for the plan, the first opens a
  // menu and «Editar» is picked there.
  const [first, item] = row.open ?? [];
  if (first) await press(button(first));
  if (item) await page.getByRole('menuitem', { name: item }).click();
  // A form that was opened lies over a list that may show the same code, so the count is kept to
  // the dialog.
  const form = item || first ? page.getByRole('dialog') : page;
  const [label, column] = row.edit;
  await field(label).fill('Otro');
  // Counted after the edit and before saving, so filling another field must not have changed the
  // codes either.
  expect(form.getByText(NEWER).elements()).toHaveLength(row.shown);
  await button(row.save).click();
  // Saving is asynchronous, so the replica is polled until a write is there.
  await expect.poll(() => replica.writes()).toHaveLength(1);
  const [write] = await replica.writes();
  // Compares the whole write, not just the edited column. For the agreement it has to be `name`
  // with 'Otro', `updated_at` and `is_synced` 0; a form that also sent `benefit_type`, even
  // unchanged, would fail.
  expect(write!.data).toEqual({ [column]: 'Otro', updated_at: expect.any(String), is_synced: 0 });
});
