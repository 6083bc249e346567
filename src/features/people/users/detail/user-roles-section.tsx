/** The roles that a person holds, and which of them is the main one. */
import { Star } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useAuthStore } from '@/common/session/session';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { withEdit } from '@/common/ui/forms/list-edit';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';
import {
  type RoleCatalogueEntry,
  useAvailableRoles,
  type UserRoleAssignment,
  useSaveUserRoles,
  type UserRolesUpdate,
  useUserRoles,
} from '../public/user-roles';
import { GiveUpAdminDialog } from './give-up-admin-dialog';

/**
 * Joins two reads, the catalogue of roles and the ones held, and mounts RolesForm only when both
 * have data. An error in either replaces the form, even if older data is there, so nobody edits
 * roles next to a failed read.
 */
export function UserRolesSection({ userId }: { userId: string }) {
  const catalogue = useAvailableRoles();
  const held = useUserRoles(userId);
  // Retrying calls only the reads that failed; the one that succeeded is left as it is.
  const failed = [catalogue, held].filter(({ error }) => error);
  return (
    <Card>
      <CardHeader>
        <CardTitle>Roles del usuario</CardTitle>
        <CardDescription className="w-full">
          Roles asignados a esta persona. Los permisos efectivos son la <strong>unión</strong> de sus roles (la estrella
          marca el primario). Los roles y sus permisos se definen en Administración → Roles y Permisos.
        </CardDescription>
      </CardHeader>
      <CardContent className="gap-3 pt-3">
        {failed.length > 0 ? (
          <FailedNotice
            what="los roles"
            message="Viven en el servidor: revisa la conexión a internet e inténtalo otra vez."
            retry={() => failed.forEach(({ refetch }) => void refetch())}
            retrying={failed.some(({ isFetching }) => isFetching)}
          />
        ) : catalogue.data && held.data ? (
          <RolesForm
            userId={userId}
            catalogue={catalogue.data}
            held={held.data}
            onOutdated={() => void held.refetch()}
          />
        ) : (
          <p className="text-secondary">Cargando roles…</p>
        )}
      </CardContent>
    </Card>
  );
}

/**
 * What the form shows as chosen. It is never changed in place: withRole and the star button build
 * a new one. As long as withRole makes the changes, primary is one of roleIds, or undefined when
 * they are empty.
 */
interface Selection {
  /** In the order in which they were chosen. */
  roleIds: string[];
  primary: string | undefined;
  /** The primary role was chosen by its star, and not only because the former one was unticked. */
  isStarred?: boolean;
}

/**
 * If no assignment is marked as primary, primary is undefined, and the next role ticked takes its
 * place.
 */
const selectionOf = (held: readonly UserRoleAssignment[]): Selection => ({
  roleIds: held.map(({ roleId }) => roleId),
  primary: held.find(({ isPrimary }) => isPrimary)?.roleId,
});

/**
 * The first role ticked becomes primary, and later ones leave it alone. Unticking the primary
 * passes it to the first that remains and drops isStarred, since nobody chose that one. From a and
 * b with a starred, unticking a leaves b as an unstarred primary; unticking b too leaves no roles
 * and an undefined primary.
 */
function withRole({ roleIds, primary, isStarred }: Selection, id: string, isTicked: boolean): Selection {
  if (isTicked) return { roleIds: [...roleIds, id], primary: primary ?? id, isStarred };
  const rest = roleIds.filter((other) => other !== id);
  return primary === id ? { roleIds: rest, primary: rest[0] } : { roleIds: rest, primary, isStarred };
}

/**
 * This text and the next are both message and signal: save compares the caught error's message
 * with them to decide whether to read the roles again. Wording them anew elsewhere would break
 * that comparison.
 */
const NEEDS_ROLE = 'El usuario debe tener al menos un rol';
const NO_ROLES_READ = 'El servidor no dijo qué roles tiene ahora. Revísalos y vuelve a guardar.';

/** The roles that the user has by now, with what was ticked, unticked or starred here since `held` was read. */
function updateOf(
  held: readonly UserRoleAssignment[],
  selection: Selection,
  present: readonly UserRoleAssignment[],
): UserRolesUpdate | string {
  // An empty answer proves nothing, and a save from it would take away every role that was left alone.
  if (held.length > 0 && present.length === 0) return NO_ROLES_READ;
  // A merge of three states: before is what the form started from, selection is what it shows, and
  // now is what the server holds at the time of saving. If the form began with a and b, b was
  // unticked and c ticked here, and d was added elsewhere meanwhile, the result holds a, c and d.
  // Sending the selection alone would take d away.
  const [before, now] = [selectionOf(held), selectionOf(present)];
  const roleIds = withEdit(now.roleIds, { from: before.roleIds, to: selection.roleIds });
  // The primary of this form wins if it was starred here, or if nobody changed it elsewhere.
  // Otherwise the present one goes first: with a primary before, d primary now and no star touched
  // here, d stays primary.
  const isChosenHere = selection.isStarred || now.primary === before.primary;
  const primaries = isChosenHere ? [selection.primary, now.primary] : [now.primary, selection.primary];
  // A candidate may have been unticked here or taken away elsewhere, so it counts only if it is
  // among the merged roles. When neither is, the first merged role becomes primary. That is
  // undefined only for an empty list, which the next line turns into NEEDS_ROLE.
  const primaryRoleId = primaries.find((id) => id && roleIds.includes(id)) ?? roleIds[0];
  return primaryRoleId ? { roleIds, primaryRoleId } : NEEDS_ROLE;
}

/**
 * Two selections with the same text count as equal. The ids are sorted, in a copy, because
 * unticking and ticking again moves a role to the end: a,b and b,a with primary a both give "a,b
 * a", so going back to the start leaves nothing to save.
 */
const summaryOf = ({ roleIds, primary }: Selection) => `${roleIds.toSorted().join()} ${primary}`;

interface RolesFormProps {
  userId: string;
  catalogue: readonly RoleCatalogueEntry[];
  held: readonly UserRoleAssignment[];
  onOutdated: () => void;
}

function RolesForm({ userId, catalogue, held, onOutdated }: RolesFormProps) {
  // An edit remembers the very array of held roles that it was made from. When a read brings
  // another array, the edit no longer matches and the form shows the held roles again, with no
  // effect to reset it. The comparison is by identity, so a new array with equal contents discards
  // the edit as well.
  const [edit, setEdit] = useState<{ of: typeof held; selection: Selection }>();
  const selection = edit?.of === held ? edit.selection : selectionOf(held);
  const select = (next: Selection) => setEdit({ of: held, selection: next });
  const saving = useSaveUserRoles(userId);
  const isChanged = summaryOf(selection) !== summaryOf(selectionOf(held));
  const isOwn = useAuthStore(({ user }) => user?.id === userId);
  const [isAsking, setIsAsking] = useState(false);
  const notice = { id: `user-roles-${userId}` };
  // The administrator's role is recognised by its key in the catalogue, not by its name or id. The
  // result is undefined if none of the given ids is that role.
  const adminRoleIn = (roleIds: readonly string[]) =>
    catalogue.find(({ id, key }) => key === 'gym_admin' && roleIds.includes(id));
  const heldAdminRole = adminRoleIn(selectionOf(held).roleIds);

  // The order matters: an empty selection is refused before the question about giving up the
  // administrator's role, which would otherwise come up for a choice that can't be saved.
  function startSaving() {
    if (selection.roleIds.length === 0) return void toast.error(NEEDS_ROLE, notice);
    // Only asks, and only someone who is removing that role from their own account. The dialog's
    // onConfirm calls save directly, because going through startSaving would ask again.
    if (isOwn && heldAdminRole && !adminRoleIn(selection.roleIds)) return setIsAsking(true);
    void save();
  }

  // Handles its own failure with a toast and doesn't throw, so its callers can drop the promise.
  async function save() {
    try {
      // Passes a function instead of a finished list, so that updateOf works with the roles
      // present at the time of saving, not with those read when the form opened.
      await saving.mutateAsync((present) => updateOf(held, selection, present));
      toast.success('Roles actualizados', notice);
    } catch (error) {
      // After either of these two messages the held roles are read again. New ones replace the
      // edit, so the user ticks again from what is true now. After other failures the selection
      // stays, ready for another try.
      const { message } = error as Error;
      toast.error('No se pudieron guardar los roles', { ...notice, description: message });
      // Taken away at another desk, which the form doesn't show yet.
      if (message === NEEDS_ROLE || message === NO_ROLES_READ) onOutdated();
    }
  }

  return (
    <>
      <ul className="grid gap-x-6 2xl:grid-cols-2">
        {catalogue.map(({ id, name, gymId }) => {
          // A role that isn't ticked can't be starred, which keeps the primary among the chosen
          // roles.
          const [isTicked, isPrimary] = [selection.roleIds.includes(id), selection.primary === id];
          return (
            <li key={id} className="flex items-center gap-2 border-b border-line-faint">
              <LabeledCheckbox
                label={name}
                checked={isTicked}
                disabled={saving.isPending}
                onCheckedChange={(next) => select(withRole(selection, id, next))}
              />
              {gymId === null && <Badge>sistema</Badge>}
              <Button
                variant="neutral"
                text
                size="small"
                title={isPrimary ? 'Rol primario' : 'Hacer primario'}
                aria-label={`Primario: ${name}`}
                aria-pressed={isPrimary}
                disabled={!isTicked || saving.isPending}
                icon={<Star aria-hidden className={mergeClassNames(isPrimary && 'fill-current text-warning')} />}
                onClick={() => select({ ...selection, primary: id, isStarred: true })}
              >
                Primario
              </Button>
            </li>
          );
        })}
      </ul>
      <div className="flex justify-end empty:hidden">
        <PermissionGuard access="users.detail.roles">
          <Button
            isLoading={saving.isPending}
            disabledReason={!isChanged && 'No hay cambios que guardar'}
            onClick={startSaving}
          >
            {saving.isPending ? 'Guardando…' : 'Guardar roles'}
          </Button>
          <UnsavedChangesGuard guardsHistory guardsProgram when={isChanged} what="los roles que elegiste" />
          {heldAdminRole && (
            <GiveUpAdminDialog
              open={isAsking}
              onOpenChange={setIsAsking}
              roleName={heldAdminRole.name}
              onConfirm={() => void save()}
            />
          )}
        </PermissionGuard>
      </div>
    </>
  );
}
