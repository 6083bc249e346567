import { expect, test, vi } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { useMembershipsDataTable } from './use-memberships-data-table';

const onPlan = (plan: string, until = '2999-01-01'): TestRow<'members'> => ({
  current_membership_id: plan,
  membership_status: 'ACTIVE',
  membership_expiration_date: until,
});

test("the plans' table counts current members live, and shows the plans without counts that cannot be read", async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { result, replica } = await renderScreenHook(() => useMembershipsDataTable({}), {
    rows: {
      memberships: [
        { id: 'a', name: 'Anual' },
        { id: 'm', name: 'Mensual' },
      ],
      members: [onPlan('m'), onPlan('m', '2020-01-01')],
    },
  });
  const expectCounts = (...counts: (number | null)[]) =>
    expect.poll(() => result.current.data?.data).toMatchObject(counts.map((count) => ({ activeMembersCount: count })));

  await expectCounts(0, 1);
  await replica.sync({ members: [onPlan('a')], memberships: [{ name: 'Semanal' }] });
  await expectCounts(1, 1, 0);
  await replica.failReads('members');
  await expectCounts(null, null, null);
});
