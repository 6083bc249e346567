/** Edits when a branch is warned about its stock and how much it is advised to buy, with a preview before saving. */
import { useMemo } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { toast } from '@/common/ui/feedback/toast';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogEdits } from '@/common/ui/forms/user-changes';
import { useDraft } from '@/common/ui/hooks/use-draft';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { type ConfigDraft, DEFAULT_DRAFT, draftOf, withWarningFloor } from '../config-draft';
import { ConfigPreview } from '../config-preview';
import { ConfigSliders } from '../config-sliders';
import { defaultProjectionConfig, useProjectionConfig, useSaveProjectionConfig } from './projection-config';

interface InventoryConfigDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * The save action is held here because both sides need it: the editor starts it, and the guard
 * keeps the dialog open while it is pending.
 */
export function InventoryConfigDialog({ open, onOpenChange }: InventoryConfigDialogProps) {
  const saving = useSaveProjectionConfig();
  return (
    <GuardedDialog open={open} onOpenChange={onOpenChange} mustStay={saving.isPending}>
      <DialogContent size="wide" className={FORM_DIALOG_CLASS}>
        <ConfigEditor saving={saving} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </GuardedDialog>
  );
}

interface ConfigEditorProps {
  saving: ReturnType<typeof useSaveProjectionConfig>;
  onClose: () => void;
}

/** Lives while the dialog is open, so that each opening starts from what is stored. */
function ConfigEditor({ saving, onClose }: ConfigEditorProps) {
  const { branchId } = useGymContext();
  // The data is there even while loading or after a failure, but then it holds the defaults, so it
  // can't be taken for stored settings without the checks below.
  const { data: stored, isLoading, error, refetch } = useProjectionConfig(branchId);
  const { hasSynced } = useSyncStatus();
  const storedDraft = draftOf(stored);
  // A stored pair that breaks the order is corrected on opening: 15 and 15 become 15 and 16. The
  // draft then differs from what is stored, and it can be saved at once.
  const [draft, change] = useDraft(withWarningFloor(storedDraft));

  // Tells the surrounding guard about the edits, so that cancelling with changes asks before they
  // are lost.
  useDialogEdits(draft);

  // A null id means that the defaults stand in, which also happens while loading and after a
  // failed read.
  const isFirst = stored.id === null;
  // Until then nobody knows whether the branch has settings, and saving would replace them.
  const isUnknown = isFirst && (isLoading || Boolean(error) || !hasSynced);
  const isBusy = saving.isPending;
  // Compares with the stored values, not with the draft as it opened. Moving the urgent limit from
  // 10 to 15 and back can still leave a change, because the other limit stays at the 16 it was
  // pushed to.
  const hasChanges = (Object.keys(draft) as (keyof ConfigDraft)[]).some((name) => draft[name] !== storedDraft[name]);

  // The defaults complete the draft to a whole configuration, and the memo hands the preview the
  // same object until the draft changes.
  const preview = useMemo(() => ({ ...defaultProjectionConfig(''), ...draft }), [draft]);

  async function save() {
    // The session may have no branch, and without one there is nothing to save the settings under.
    if (!branchId) {
      toast.error('Sin sucursal activa', {
        description: 'No se pudo determinar la sucursal para guardar la configuración.',
      });
      return;
    }
    try {
      // The order matters: the draft overrides what is stored, and the branch of the session comes
      // last. A failed save throws, so the lines after the catch run only on success.
      await saving.mutateAsync({ ...stored, ...draft, branchId });
    } catch (failure) {
      toast.error('No se pudo guardar la configuración', { description: messageForUser(failure, 'Intenta de nuevo') });
      return;
    }
    toast.success('Configuración guardada', {
      description: 'Recepción, Inventario y la lista de compras ya usan los valores nuevos.',
    });
    // Calls the owner's handler directly, not through the guard, so a draft just saved raises no
    // question.
    onClose();
  }

  // While the settings are unknown, the sliders are not shown and both reset and save are
  // disabled. Resetting only changes the draft; nothing is stored until the user saves. The long
  // loading text appears once the read is done but the first sync is not.
  return (
    <>
      <FormDialogHeader
        title="Configuración de inventario"
        description="Cuándo avisar y cuánto sugerir comprar. Aplica a esta sucursal y a todas sus cajas."
      />
      <FormDialogBody className="gap-x-8 gap-y-4 pb-5">
        {isUnknown ? (
          <div className="col-span-full py-8">
            {error ? (
              <Alert
                kind="danger"
                title="No se pudo leer la configuración guardada."
                action={<RetryButton onClick={() => refetch()} />}
              >
                {error.message}
              </Alert>
            ) : (
              <LoadingSpinner
                text={
                  !isLoading &&
                  'Cargando la configuración guardada… Esta terminal aún no termina su primera sincronización, así que todavía no se sabe si esta sucursal tiene una configuración propia.'
                }
              />
            )}
          </div>
        ) : (
          <>
            <div className="col-span-full flex flex-col gap-3">
              {isFirst && (
                <Alert>
                  Esta sucursal todavía no tiene configuración guardada; lo que ves son los valores por omisión. Guardar
                  crea la primera.
                </Alert>
              )}
              <ConfigPreview config={preview} />
            </div>
            <ConfigSliders draft={draft} onChange={(changes) => change(withWarningFloor({ ...draft, ...changes }))} />
          </>
        )}
      </FormDialogBody>
      <DialogFooter
        hint={
          <Button text variant="neutral" disabled={isUnknown || isBusy} onClick={() => change(DEFAULT_DRAFT)}>
            Restaurar predeterminados
          </Button>
        }
      >
        <DialogCancel disabled={isBusy} />
        <Button isLoading={isBusy} disabled={isUnknown || !(hasChanges || isFirst)} onClick={save}>
          {isBusy ? 'Guardando…' : 'Guardar cambios'}
        </Button>
      </DialogFooter>
    </>
  );
}
