/** What the editor can't show of a role, and why a save failed. */
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import type { RoleEditorSession } from '../model/editor-session';
import { useRoleEditorStore } from '../model/editor-store';
import { residueByModule } from '../model/labels';
import type { RoleRecord } from '../use-roles';

/**
 * Shows one notice at most, the gravest first. An unreadable role returns before its residue is
 * looked at.
 */
export function RoleNotices({ role, session }: { role: RoleRecord | undefined; session: RoleEditorSession }) {
  if (role?.reading.unreadable)
    return (
      <Alert kind="warning" title="Este rol se guardó con una versión más nueva de Nubo Desk">
        Actualiza Nubo Desk para verlo y editarlo. Mientras tanto, aquí no se muestra lo que da.
      </Alert>
    );
  if (role?.reading.newerTree)
    return (
      <Alert kind="warning" title="Este rol usa permisos que esta versión no conoce">
        Se muestra lo que esta versión entiende. Actualiza Nubo Desk para editarlo.
      </Alert>
    );
  // Residue matters only where something will be lost: a new role doesn't take it over, and saving
  // an editable one removes it. A read-only role can't be saved from here, so its residue goes
  // unmentioned.
  const matters = session.roleId === null || session.editable;
  return matters && session.residue.length > 0 ? <LegacyResidueNotice session={session} /> : null;
}

/**
 * Says what happens to permissions of the former format, and lists them by module on request. The
 * title names the source only for a new role that has one; any other case gets the general title.
 * The body depends on `isNew` alone.
 */
function LegacyResidueNotice({ session: { roleId, residue, sourceName } }: { session: RoleEditorSession }) {
  const [isUnfolded, setUnfolded] = useState(false);
  const isNew = roleId === null;
  const modules = residueByModule(residue);
  // Counts modules, not permissions: five levels spread over three modules give "Ver los 3", and
  // one module gives "Ver cuál" however many levels it has.
  const offer = modules.length === 1 ? 'Ver cuál' : `Ver los ${modules.length}`;
  return (
    <Alert
      kind="warning"
      title={
        isNew && sourceName
          ? `De «${sourceName}» no se copian estos permisos del formato anterior`
          : 'Este rol tiene permisos del formato anterior que el editor no puede mostrar'
      }
      action={
        <Button variant="neutral" size="small" aria-expanded={isUnfolded} onClick={() => setUnfolded(!isUnfolded)}>
          {isUnfolded ? 'Ocultar' : offer}
        </Button>
      }
    >
      {isNew
        ? 'El rol nuevo no los tendrá.'
        : 'Al guardar se quitan. Si alguien los necesita, dale la pantalla que los usa desde el editor.'}
      {isUnfolded && (
        <ul className="mt-2 flex flex-col gap-1">
          {modules.map(({ module, label, levels }) => (
            <li key={module} className="flex flex-wrap items-center gap-1.5">
              {label}
              {levels.map((level) => (
                <Badge key={level}>{level}</Badge>
              ))}
            </li>
          ))}
        </ul>
      )}
    </Alert>
  );
}

/**
 * Shows the store's `saveError` until it is cleared. `RoleMetaForm` reads the same value for a
 * missing name, so closing this box also takes that error off the name field.
 */
export function SaveErrorBox() {
  const error = useRoleEditorStore((state) => state.saveError);
  const clearSaveError = useRoleEditorStore((state) => state.clearSaveError);
  if (!error) return null;
  // An error marked `uncertain` is shown as a warning instead of a failure. The items are keyed by
  // their position because they are plain texts that could repeat.
  return (
    <Alert
      role="alert"
      kind={error.uncertain ? 'warning' : 'danger'}
      title={error.title}
      action={
        <Button variant="neutral" size="small" onClick={clearSaveError}>
          Cerrar aviso
        </Button>
      }
    >
      {error.message}
      {error.items.length > 0 && (
        <ul className="mt-1 max-h-40 list-disc overflow-y-auto pl-5">
          {error.items.map((item, index) => (
            <li key={index}>{item}</li>
          ))}
        </ul>
      )}
    </Alert>
  );
}
