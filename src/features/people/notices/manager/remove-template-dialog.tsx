/** Asks before a template's row is deleted: the gym's own template goes, a factory one gets its original text back. */
import { messageForUser } from '@/common/async/action-error';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { AnnouncementTemplate } from '../templates/announcement-template';
import { useTemplateChanges } from '../templates/use-template-changes';

/**
 * The effect continues a sentence that the dialog starts with the quoted title, so it begins in
 * lower case and has no subject of its own.
 */
const DELETE = {
  title: 'Eliminar plantilla',
  effect: 'dejará de aparecer en todas las cajas y en la web. Los avisos ya enviados no se tocan.',
  action: 'Eliminar',
  done: 'Plantilla eliminada',
  failed: 'No se pudo borrar la plantilla',
};

const RESTORE = {
  title: 'Restaurar el texto original',
  effect:
    'volverá al texto con el que viene el sistema, en todas las cajas y en la web. Se pierde lo que escribiste; los avisos ya enviados no se tocan.',
  action: 'Restaurar',
  done: 'Se restauró el texto original',
  failed: 'No se pudo restaurar',
};

interface RemoveTemplateDialogProps {
  template: AnnouncementTemplate;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Template.isFactory picks both the wording and the call, so the two choices have to stay on the
 * same condition.
 */
export function RemoveTemplateDialog({ template, open, onOpenChange }: RemoveTemplateDialogProps) {
  const { remove, restoreSeed } = useTemplateChanges();
  const texts = template.isFactory ? RESTORE : DELETE;

  function confirm() {
    // It is still on screen while it fades out.
    if (!open) return;
    // For a factory template the id is the seed's, for the gym's own it is the id of its row,
    // which is why one field serves both calls. The failure handler sits in the same then, so a
    // rejected call ends as a toast and not as an unhandled rejection.
    (template.isFactory ? restoreSeed : remove)(template.id).then(
      () => toast.success(texts.done),
      (error) => toast.error(messageForUser(error, texts.failed)),
    );
  }

  return (
    <ConfirmDialog
      open={open}
      onOpenChange={onOpenChange}
      title={texts.title}
      description={`«${template.title}» ${texts.effect}`}
      actionLabel={texts.action}
      variant="danger"
      onConfirm={confirm}
    />
  );
}
