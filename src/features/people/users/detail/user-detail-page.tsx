/** One person's account: their identity and roles, what they are to the gym, and what they have done. */
import { History, KeyRound, User } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { personFullName } from '@/common/people/person-name';
import { useRecord } from '@/common/replica/use-rows';
import { ROUTES } from '@/common/routing/routes';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import { NotifyMemberCard } from '@/features/people/notices/public/notify-member-card';
import { AccessLogList } from '@/features/people/sign-in-log/public/access-log-list';
import { UserActivityHistory } from '../public/user-activity-history';
import { toUserDetail, USER_DETAIL_SQL, type UserDetail } from '../user-reads';
import { UserDataSection } from './user-data-section';
import { UserKindsCard } from './user-kinds-card';
import { UserRolesSection } from './user-roles-section';

/**
 * The as const keeps each key a literal, so that UserTabs can look up its content with
 * contents[tab.key]. A tab added here needs an entry of the same key there. Each access goes to
 * useVisibleTabs, which picks the tabs that this viewer gets.
 */
const USER_DETAIL_TABS = [
  { key: 'datos', label: 'Datos y funciones', icon: User, access: 'users.detail.data' },
  { key: 'historial', label: 'Historial', icon: History, access: 'users.detail.history' },
  { key: 'accesos', label: 'Accesos', icon: KeyRound, access: 'users.detail.access' },
] as const;

const useUserDetailQuery = (userId: string) =>
  useRecord(['user', userId], USER_DETAIL_SQL, [userId], { transform: toUserDetail });

/**
 * The read starts in UserPage, below the guard, so a viewer who gets the fallback doesn't run it.
 * The key remounts the page when the id changes: the page of the access log and role ticks not yet
 * saved belong to one person and must not pass to the next.
 */
export const UserDetailPage = ({ id }: { id: string }) => (
  <PermissionGuard
    access="users.detail"
    fallback={
      <PermissionDenied
        description="No tienes permisos para ver este usuario"
        backTo={ROUTES.USERS.LIST}
        backLabel="Volver a Usuarios"
      />
    }
  >
    <UserPage key={id} id={id} />
  </PermissionGuard>
);

function UserPage({ id }: { id: string }) {
  const read = useUserDetailQuery(id);
  // Null means that the read ended without a row, while undefined means that nothing has come yet,
  // so null is tested before the error. The title uses this text only without data: if a later
  // read fails while data is still there, the name stays.
  const standIn = read.data === null ? 'Usuario no encontrado' : read.error ? 'Usuario' : 'Cargando usuario…';
  return (
    <Page>
      <PageHeader
        title={read.data ? personFullName(read.data) : standIn}
        subtitle={read.data?.email}
        backTo={ROUTES.USERS.LIST}
      />
      <DataView read={read} what="los datos del usuario" empty={null}>
        {(user) => (
          <div className="grid items-start gap-3 lg:grid-cols-[minmax(0,1fr)_14rem] xl:grid-cols-[minmax(0,1fr)_19rem]">
            <UserTabs user={user} />
            <div className="flex flex-col gap-3">
              <UserKindsCard user={user} />
              <NotifyMemberCard
                memberId={user.memberId}
                userId={user.id}
                displayName={personFullName(user)}
                phone={user.phone}
                email={user.email}
                acceso={{ envioNubo: 'users.detail.notify', invitarNubo: 'users.detail.nubo' }}
              />
            </div>
          </div>
        )}
      </DataView>
    </Page>
  );
}

function UserTabs({ user }: { user: UserDetail }) {
  const { tabs } = useVisibleTabs(USER_DETAIL_TABS);
  // These are only elements: a section starts its own reads once DynamicTabs mounts it, not when
  // this object is built.
  const contents = {
    datos: (
      <div className="flex flex-col gap-3">
        <UserDataSection user={user} />
        <UserRolesSection userId={user.id} />
      </div>
    ),
    historial: (
      <Card>
        <UserActivityHistory userId={user.id} />
      </Card>
    ),
    accesos: <UserAccessTab userId={user.id} />,
  };
  // Only the datos tab stays mounted while another one is open, because UserRolesSection keeps the
  // ticks not yet saved in its state, and unmounting would drop them. The other two tabs hold
  // nothing that has to be kept.
  return (
    <DynamicTabs
      tabs={tabs.map((tab) => ({ ...tab, content: contents[tab.key], keepMounted: tab.key === 'datos' }))}
      contentClassName="pt-3 pb-0"
    />
  );
}

function UserAccessTab({ userId }: { userId: string }) {
  // The log's page number lives here, so moving through the log renders this tab again and not the
  // rest of the account.
  const [page, setPage] = useState(1);
  return (
    <AccessLogList access="users.detail.access" filtros={{ userId, page }} onPage={setPage} mostrarPersona={false} />
  );
}
