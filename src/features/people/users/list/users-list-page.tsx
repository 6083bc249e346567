/** Everybody who has an account in the gym, and what each is to it. */
import { useRef, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_DASHBOARD } from '@/common/page/ways-back';
import { MemberAvatar } from '@/common/people/member-avatar';
import { userKinds } from '@/common/people/person-kinds';
import { personFullName, personInitials } from '@/common/people/person-name';
import { useRows } from '@/common/replica/use-rows';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { countOf } from '@/common/text/counts';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { Input } from '@/common/ui/fields/input';
import { type VirtualColumn, VirtualTable } from '@/common/ui/lists/virtual-table';
import { UserKindBadge } from '../user-kind-badge';
import { toUserListRow, type UserListRow, userListStatement } from '../user-reads';

/**
 * Each search text has its own key, trimmed, so that a space typed at either end doesn't count as
 * another search. The statement is built from the untrimmed text, so it must give the same rows
 * for both. With keepPrevious the former rows can stay while the next ones are read, instead of
 * the table vanishing at each keystroke.
 */
function useUserListQuery(text: string) {
  const { sql, params } = userListStatement(text);
  return useRows(['usersList', text.trim()], sql, params, { transform: toUserListRow, keepPrevious: true });
}

/**
 * Defined outside the component, as is idOf, so the table gets the same objects at every render.
 */
const COLUMNS: readonly VirtualColumn<UserListRow>[] = [
  {
    id: 'name',
    header: 'Nombre',
    className: 'flex items-center gap-2.5 font-medium',
    // Initials can come out empty, and then the avatar shows two question marks. The title gives
    // the full name where the column cuts it off.
    cell: (user) => (
      <>
        <MemberAvatar foto={user.profilePictureUrl} nombre={user.name} iniciales={personInitials(user) || '??'} />
        <span className="truncate" title={personFullName(user)}>
          {personFullName(user)}
        </span>
      </>
    ),
  },
  { id: 'email', header: 'Correo', className: 'text-secondary', cell: ({ email }) => email || 'Sin correo' },
  {
    id: 'kinds',
    header: 'Funciones',
    width: '20rem',
    className: 'flex gap-1',
    // A person can be several things at once, so this cell may hold several badges.
    cell: (user) => userKinds(user).map((kind) => <UserKindBadge key={kind} kind={kind} />),
  },
];

const idOf = ({ id }: UserListRow) => id;

export const UsersListPage = () => (
  <PermissionGuard
    access="users"
    fallback={<PermissionDenied description="No tienes permisos para ver los usuarios" {...BACK_TO_DASHBOARD} />}
  >
    <Users />
  </PermissionGuard>
);

/**
 * The search text drives both the query and the key of the table. A new text therefore mounts a
 * new table, which starts at the top and not at the scroll position of the former result.
 */
function Users() {
  const [search, setSearch] = useState('');
  const users = useUserListQuery(search);
  const navigate = useAppNavigate();
  // Asked once with the pattern ':id' in place of a real id, since the right to open the page
  // doesn't depend on which person it is. Without it the table gets no onOpen, and its rows lead
  // nowhere.
  const mayOpen = useOpensPage()(ROUTES.USERS.DETAIL(':id'));
  // The way from the search field to the table, which are siblings inside this card. The grid is
  // looked up at each key press because DataView mounts it only when there are rows to show.
  const card = useRef<HTMLElement>(null);

  return (
    <Page fill>
      <PageHeader
        title="Usuarios"
        subtitle="Cuentas base del gimnasio y sus funciones (socio, empleado, especialista, instructor)"
      />
      <Card ref={card} className="min-h-0 flex-1 overflow-hidden">
        <div className="flex items-center justify-between gap-3 p-3">
          <Input
            type="search"
            autoFocus
            aria-label="Buscar"
            placeholder="Buscar por nombre, correo o teléfono…"
            className="h-9 w-88"
            value={search}
            onChange={({ target }) => setSearch(target.value)}
            onKeyDown={(event) => {
              // The arrow down moves the focus from the search field to the grid, whose own keys
              // take over from there. Other keys keep their usual effect in the field. While rows
              // are loading or none were found there is no grid, and the focus stays where it is.
              if (event.key !== 'ArrowDown') return;
              // Otherwise the browser would also handle the arrow itself, moving the caret in the
              // text.
              event.preventDefault();
              card.current?.querySelector<HTMLElement>('[role=grid]')?.focus();
            }}
          />
          {users.data && (
            <p className="pr-1 text-sm text-secondary tabular-nums">
              {countOf(users.data.length, 'usuario', 'usuarios')}
            </p>
          )}
        </div>
        <DataView
          read={users}
          what="los usuarios"
          className="p-4"
          loading={
            <>
              <span className="sr-only">Cargando usuarios…</span>
              <SkeletonLines />
            </>
          }
          empty={{ title: 'No se encontraron usuarios.' }}
        >
          {(rows) => (
            // Another search starts at the top.
            <VirtualTable
              key={search}
              label="Usuarios"
              columns={COLUMNS}
              rows={rows}
              rowId={idOf}
              onOpen={mayOpen ? ({ id }) => navigate(ROUTES.USERS.DETAIL(id)) : undefined}
            />
          )}
        </DataView>
      </Card>
    </Page>
  );
}
