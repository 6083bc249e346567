/** What follows the preview for as long as it runs. Each returns what ends it. */
import { setEditHere } from '@/common/preview/edit-here';
import { onPreviewWriteBlocked, previewBlockedMessage } from '@/common/preview/preview-writes';
import { shareWarning, toast } from '@/common/ui/feedback/toast';
import { useRoleEditorStore } from '../model/editor-store';
import { AccessControl } from './access-control';

/** One toast, which each refusal replaces: also a screen's own notice of it, which is all that a refusal of the bridge gets. */
export function toastPreviewWriteBlocks(): () => void {
  const id = 'ver-como-escritura-bloqueada';
  const stopSharing = shareWarning({ id, isAbout: (text) => text.includes(previewBlockedMessage()) });
  const unsubscribe = onPreviewWriteBlocked(({ label, channel }) => {
    toast.warning(previewBlockedMessage(label, channel), { id });
  });
  return () => {
    stopSharing();
    unsubscribe();
  };
}

/** Hands the screens the edited grants and the control while "Editar aquí" is on. */
export function supplyEditHere(): () => void {
  const supply = () => {
    const { editing, session } = useRoleEditorStore.getState();
    setEditHere(editing && session?.editable ? { grants: session.grants, Control: AccessControl } : null);
  };
  supply();
  const unsubscribe = useRoleEditorStore.subscribe(supply);
  return () => {
    unsubscribe();
    setEditHere(null);
  };
}
