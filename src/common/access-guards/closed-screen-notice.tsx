/** Stands above a screen that the edited role would not open, and offers to give it. */
import { accessIndex } from '../access/access-tree';
import { routeNodeKey } from '../access/session-access';
import { EditHereToggle } from '../preview/edit-here';
import { Alert } from '../ui/feedback/alert';

export function ClosedScreenNotice({ path }: { path: string }) {
  const key = routeNodeKey(path);
  if (!key) return null;
  const { label } = accessIndex.nodes.get(key)!.def;
  return (
    <div id="editar-aqui-pantalla-cerrada">
      <Alert
        kind="warning"
        title={`Con este rol, «${label}» no se abre: así la ves tú, no el empleado.`}
        action={<EditHereToggle k={key} />}
      />
    </div>
  );
}
