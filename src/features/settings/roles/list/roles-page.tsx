/** The gym's own roles and the base roles: from here they are created, opened, copied and deleted. */
import { Plus, ShieldCheck } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyStateCard } from '@/common/ui/feedback/empty-state-card';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { hasUnsavedChanges, roleDisplayName, roleEditorPath } from '../model/editor-session';
import { useRoleEditorStore } from '../model/editor-store';
import { openRoleCopyInEditor } from '../model/open-roles';
import { useRoles, type RoleKind, type RoleRecord } from '../use-roles';
import { DeleteRoleDialog } from './delete-role-dialog';
import { RoleCard } from './role-card';

/**
 * Shared by the role groups and the loading placeholders, so the cards appear in the same columns
 * where their placeholders were.
 */
const GRID = 'grid gap-3 md:grid-cols-2 xl:grid-cols-3';

/**
 * The content is a component of its own so that its hooks, among them the reading of the roles,
 * run only once the guard renders it.
 */
export const RolesPage = () => (
  <PermissionGuard
    access="hr.access"
    fallback={
      <PermissionDenied
        subtitle="No tienes permiso para ver los roles"
        description="Pide a quien administra el gimnasio que te dé «Roles y Permisos»."
        backTo={ROUTES.ADMIN.HR}
        backLabel="Volver a Recursos Humanos"
      />
    }
  >
    <RolesPageContent />
  </PermissionGuard>
);

function RolesPageContent() {
  const navigate = useAppNavigate();
  const roles = useRoles();
  // Closing sets open to false but keeps the role, because the dialog still needs its name and id
  // while it remains mounted. Null only until the first deletion is asked for.
  const [deleting, setDeleting] = useState<{ role: RoleRecord; open: boolean } | null>(null);

  // Without a source it starts a blank role, as 'Nuevo rol' does. The session has to be in the
  // store before navigating: the path for a null id is the same for every new role and says
  // nothing about what was copied.
  function startRole(source?: RoleRecord) {
    openRoleCopyInEditor(source);
    navigate(roleEditorPath(null));
  }

  // Archived roles are left out here, which is how a deleted role disappears once the list brings
  // it as inactive. Before the first read there is no data and the result is empty.
  const cardsOf = (kind: RoleKind) =>
    (roles.data ?? [])
      .filter((role) => role.kind === kind && role.isActive)
      .map((role) => (
        <RoleCard
          key={role.id}
          role={role}
          onDuplicate={startRole}
          onDelete={() => setDeleting({ role, open: true })}
        />
      ));
  // Built ahead of the markup because its length also decides between the cards and the empty
  // state. Base roles have no empty state, so theirs are built in place.
  const ownCards = cardsOf('gym');

  // Loading, error and data are checked separately and don't exclude each other: if a later read
  // fails while earlier data is kept, the alert appears above the roles already shown, and its
  // button reports the retry through isFetching.
  return (
    <Page>
      <PageHeader
        title="Roles y permisos"
        subtitle="Qué ve y qué puede hacer cada puesto: módulo por módulo, pantalla por pantalla."
        backTo={ROUTES.ADMIN.HR}
        backLabel="Recursos Humanos"
        actions={[
          { label: 'Nuevo rol', icon: <Plus aria-hidden />, access: 'hr.access.create', onClick: () => startRole() },
        ]}
      />
      <UnsavedRoleNotice />
      {roles.isLoading && <LoadingRoles />}
      {roles.error && (
        <Alert
          kind="danger"
          title="No se pudieron leer los roles."
          action={
            <Button variant="neutral" size="small" isLoading={roles.isFetching} onClick={() => roles.refetch()}>
              Intentar de nuevo
            </Button>
          }
        />
      )}
      {roles.data && (
        <>
          <RoleGroup title="Roles del gimnasio" note="Los que tu gimnasio creó: se editan y se asignan al personal.">
            {ownCards.length > 0 ? (
              ownCards
            ) : (
              <EmptyStateCard
                className="col-span-full"
                icon={<ShieldCheck />}
                title="Todavía no hay roles propios"
                description="Crea uno en blanco o duplica uno base para ajustarlo a tu gimnasio."
              />
            )}
          </RoleGroup>
          <RoleGroup
            title="Roles base"
            note="Las plantillas de Nubo Desk: se ven y se asignan tal cual; para cambiarlas, duplícalas."
          >
            {cardsOf('base')}
          </RoleGroup>
        </>
      )}
      {deleting && <DeleteRoleDialog {...deleting} onClose={() => setDeleting({ ...deleting, open: false })} />}
    </Page>
  );
}

/**
 * The session lives in a store and outlives the editor page, so changes left there can be resumed
 * or dropped from here. Opening another role replaces the session, hence the warning.
 */
function UnsavedRoleNotice() {
  const { session, discard } = useRoleEditorStore();
  // A session alone is not enough: one that is read-only or equal to what was last saved shows
  // nothing. A new role counts as unsaved as soon as it has a name or any grant.
  if (!session || !hasUnsavedChanges(session)) return null;
  return (
    <Alert
      kind="warning"
      title={`Tienes cambios sin guardar en «${roleDisplayName(session)}»`}
      action={
        <>
          <Button variant="neutral" size="small" linkTo={roleEditorPath(session.roleId)}>
            Seguir editando
          </Button>
          <Button variant="danger" size="small" text onClick={discard}>
            Descartar
          </Button>
        </>
      }
    >
      Si abres otro rol, se pierden.
    </Alert>
  );
}

/**
 * The children are direct cells of the grid, so something that should fill the whole row, like the
 * empty state, has to span the columns itself.
 */
const RoleGroup = ({ title, note, children }: { title: string; note: string; children: ReactNode }) => (
  <section aria-label={title} className="mt-1 flex flex-col gap-2">
    <header className="flex flex-wrap items-baseline gap-x-3 px-1">
      <h2 className="text-lg font-semibold">{title}</h2>
      <p className="text-sm text-secondary">{note}</p>
    </header>
    <div className={GRID}>{children}</div>
  </section>
);

/**
 * The placeholders carry no text, so the hidden sentence is what a screen reader announces. Three
 * cards fill one row of the widest layout.
 */
const LoadingRoles = () => (
  <div role="status" className={GRID}>
    <span className="sr-only">Cargando roles...</span>
    {[0, 1, 2].map((card) => (
      <Card key={card} className="p-4">
        <SkeletonLines />
      </Card>
    ))}
  </div>
);
