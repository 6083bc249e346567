/** The page of the member "m", Ana Ruiz, for component tests. */
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { MemberDetailPage } from '../member-detail-page';

/**
 * `member` and `person` hold columns laid over the default rows, so a test names just what matters
 * to it.
 */
interface PageOptions extends ScreenOptions {
  member?: TestRow<'members'>;
  person?: TestRow<'users'>;
}

/**
 * `rows` is spread last: a `users` or `members` list in it replaces the default list whole, along
 * with `person` or `member`.
 */
export async function renderMemberPage({ member, person, rows, ...options }: PageOptions = {}) {
  return renderScreen(<MemberDetailPage id="m" />, {
    ...options,
    rows: {
      users: [{ id: 'ana', name: 'Ana', last_name: 'Ruiz', ...person }],
      members: [{ id: 'm', user_id: 'ana', join_date: '2023-01-05', ...member }],
      ...rows,
    },
  });
}
