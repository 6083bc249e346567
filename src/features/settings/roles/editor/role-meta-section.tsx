/** The role's name and description; for a new role also the templates to start from. */
import { normalizeRoleName, ROLE_DESCRIPTION_MAX, ROLE_NAME_MAX } from '@/common/rules/roles/role-names';
import { Card } from '@/common/ui/display/card';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import type { RoleEditorSession } from '../model/editor-session';
import { useRoleEditorStore } from '../model/editor-store';
import { NAME_MISSING } from '../save/save-role';
import type { RoleRecord } from '../use-roles';
import { RoleTemplatePicker } from './role-template-picker';

interface RoleMetaProps {
  session: RoleEditorSession;
  roles: readonly RoleRecord[];
}

/**
 * Draws nothing for a role that can't be edited or renamed. The templates are offered only while
 * the role has no id. They get the current grants because the picker asks before it replaces any.
 */
export function RoleMetaSection({ session, roles }: RoleMetaProps) {
  if (!session.editable || !session.renamable) return null;
  return (
    <Card aria-label="Datos del rol" className="px-4 pt-3">
      <RoleMetaForm session={session} roles={roles} />
      {session.roleId === null && <RoleTemplatePicker roles={roles} current={session.grants} />}
    </Card>
  );
}

/**
 * Keeps no state of its own: each keystroke goes to the store through `setMeta` and comes back in
 * the session, which is how the header's title and the unsaved mark follow it.
 */
function RoleMetaForm({ session: { roleId, name, description }, roles }: RoleMetaProps) {
  const setMeta = useRoleEditorStore((state) => state.setMeta);
  // Compares with the constant itself, so the save must store that very object. An equal copy
  // would not mark the field.
  const lacksName = useRoleEditorStore(({ saveError }) => saveError === NAME_MISSING);
  const typed = normalizeRoleName(name);
  // Both names are normalized before they are compared. A blank name clashes with nothing, and the
  // role's own row is skipped by its id, or every stored role would be its own namesake.
  const namesake = typed !== '' && roles.find((role) => role.id !== roleId && normalizeRoleName(role.name) === typed);
  // The missing name goes before the clash. With neither, the expression ends as false or
  // undefined, which means no error.
  const error = lacksName
    ? 'Ponle un nombre de al menos 2 letras'
    : namesake && `Ya hay otro rol que se llama «${namesake.name}»: elige otro nombre, con éste no se puede guardar.`;
  return (
    <div className="grid gap-x-4 md:grid-cols-2">
      <Field label="Nombre del rol" mark="required" error={error}>
        <Input
          autoFocus={roleId === null}
          placeholder="Gerente, Recepción de la tarde…"
          maxLength={ROLE_NAME_MAX}
          value={name}
          onChange={({ target }) => setMeta({ name: target.value })}
        />
      </Field>
      <Field label="Descripción (opcional)">
        <Textarea
          rows={2}
          className="resize-none"
          placeholder="Para qué es este puesto"
          maxLength={ROLE_DESCRIPTION_MAX}
          value={description}
          onChange={({ target }) => setMeta({ description: target.value })}
        />
      </Field>
    </div>
  );
}
