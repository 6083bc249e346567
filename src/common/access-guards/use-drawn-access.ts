/** The access that screens are drawn with: the session's, or the viewer's own while a role is edited in its preview. */
import { useShallow } from 'zustand/react/shallow';
import { ownAccessState, type AccessState } from '../access/session-access';
import { useEditHereActive } from '../preview/edit-here';
import { useAuthStore } from '../session/session';

/** The caller renders again only when the selected value, or one of its entries, changes. */
export function useDrawnAccess<Value>(select: (access: AccessState) => Value): Value {
  const isEditing = useEditHereActive();
  return useAuthStore(useShallow((state) => select(isEditing ? ownAccessState(state) : state)));
}
