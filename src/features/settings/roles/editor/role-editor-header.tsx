/** The editor's heading: which role it is, whether it is saved, and what can be done with it. */
import { Copy, Eye, Undo2 } from 'lucide-react';
import { PageHeader } from '@/common/page/page-header';
import type { HeaderAction, HeaderBadge } from '@/common/page/page-header-parts';
import { ROUTES } from '@/common/routing/routes';
import { firstPermittedPath } from '@/common/routing/sidebar-menu';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { hasUnsavedChanges, roleEditorPath, type RoleEditorSession } from '../model/editor-session';
import { startPreviewFromEditor, useRoleEditorStore } from '../model/editor-store';
import { openRoleCopyInEditor } from '../model/open-roles';
import { savedText, saveRoleEditor } from '../save/save-role';
import type { RoleRecord } from '../use-roles';

interface RoleEditorHeaderProps {
  session: RoleEditorSession;
  /** Absent for a new role, and for one that sync has not brought yet. */
  role: RoleRecord | undefined;
  /**
   * Only decides whether the subtitle of a base role suggests duplicating it. The button itself
   * carries its own access key.
   */
  mayCreate: boolean;
}

/**
 * The first case that applies wins: a role started from another one names its source even though
 * it is editable too. The advice to duplicate is kept for a base role that can be copied by a
 * viewer who may create roles.
 */
function subtitleOf({ sourceName, editable }: RoleEditorSession, offersCopyOfBase: boolean): string {
  if (sourceName) return `Parte de «${sourceName}». Elige qué ve y qué puede hacer.`;
  if (editable) return 'Elige qué ve y qué puede hacer: módulo por módulo, pantalla por pantalla.';
  return offersCopyOfBase
    ? 'Es un rol base de Nubo Desk y no se edita. Duplícalo para tener uno propio que sí puedes cambiar.'
    : 'Qué ve y qué puede hacer este rol, módulo por módulo.';
}

/**
 * A failed save ends here without a toast, since `SaveErrorBox` on the same page shows the store's
 * `saveError`. The note about the people who hold the role is added only if the save changed
 * something.
 */
async function save() {
  const result = await saveRoleEditor();
  if (!result.ok) return;
  const description = result.changed ? 'Quienes lo tienen lo verán al volver a entrar.' : undefined;
  toast.success(savedText(result.changed), { description });
}

export function RoleEditorHeader({ session, role, mayCreate }: RoleEditorHeaderProps) {
  const navigate = useAppNavigate();
  const network = useOnlineOnlyAction();
  const { saving, savedAt, undo } = useRoleEditorStore();
  // `isNew` comes from the session and `isBase` from the stored row, so a role whose row hasn't
  // arrived is not taken for a base one.
  const [isNew, isBase, isUnsaved] = [session.roleId === null, role?.kind === 'base', hasUnsavedChanges(session)];
  // Offered only for a role that is read-only here, and only if its stored row is there and fully
  // understood: a copy of a partly read role would lose what this version can't read.
  const isDuplicable = !session.editable && role !== undefined && !role.reading.unreadable && !role.reading.newerTree;

  // The copy goes into the store before the address changes. The new-role address keeps a new role
  // that it finds in the store, but opens a blank one if the store still holds an existing role.
  function duplicate() {
    openRoleCopyInEditor(role);
    navigate(roleEditorPath(null));
  }

  // The session is read with `getState()` after the preview has started, not taken from the last
  // render, so the landing page is chosen from the state as it is then. If no path is permitted,
  // the dashboard is used.
  function preview() {
    if (startPreviewFromEditor()) navigate(firstPermittedPath(useAuthStore.getState()) ?? ROUTES.DASHBOARD);
    else
      toast.error('No se pudo abrir «Ver como empleado»', {
        description: 'Hace falta poder editar roles para ver la app como uno.',
      });
  }

  const badges: HeaderBadge[] = [
    { label: isBase ? 'Rol base · sólo lectura' : isNew ? 'Rol nuevo del gimnasio' : 'Rol del gimnasio' },
  ];
  // Unsaved changes come first: `savedAt` may still be set from an earlier save when the next edit
  // is made, and the two badges must not stand together.
  if (isUnsaved) badges.push({ label: 'Cambios sin guardar', color: 'amber' });
  else if (savedAt !== null) badges.push({ label: 'Guardado', color: 'emerald' });

  const actions: HeaderAction[] = [];
  // Undo appears only while the session has a step to go back to, and never for a read-only role.
  if (session.editable && session.history.length > 0)
    actions.push({ label: 'Deshacer', icon: <Undo2 aria-hidden />, variant: 'neutral', onClick: undo });
  if (isDuplicable)
    actions.push({ label: 'Duplicar', icon: <Copy aria-hidden />, access: 'hr.access.create', onClick: duplicate });
  // Offered for read-only roles as well, since looking at the app as a role changes nothing in it.
  actions.push({
    label: 'Ver como empleado',
    icon: <Eye aria-hidden />,
    variant: 'neutral',
    access: 'hr.access.edit',
    onClick: preview,
  });

  // A new role's title follows the name as it is typed, with "Nuevo rol" while it is blank. An
  // existing one is titled by its baseline name, so typing another name doesn't retitle the page.
  // The save button exists only for an editable session. Its reason for being disabled is first
  // the lack of changes, and the network's reason counts only once there is something to save.
  return (
    <PageHeader
      // The badges have a line of their own: one that appears with the first tick must not move the checklists.
      className="[&_h1+div]:gap-y-1 [&_h1+div>p]:basis-full"
      title={isNew ? session.name.trim() || 'Nuevo rol' : session.baselineName.trim() || session.name}
      subtitle={subtitleOf(session, isBase && isDuplicable && mayCreate)}
      backTo={ROUTES.SETTINGS.ACCESS}
      backLabel="Roles"
      badges={badges}
      actions={actions}
      rightContent={
        session.editable && (
          <Button
            isLoading={saving}
            disabledReason={isUnsaved ? network.reason : 'No hay cambios que guardar.'}
            onClick={() => void save()}
          >
            {isNew ? 'Crear rol' : 'Guardar cambios'}
          </Button>
        )
      }
    />
  );
}
