/** Stands above every page during "Ver como": whose view it is, and the ways to edit, save and leave it. */
import { Eye, PanelRight, Pencil, Undo2 } from 'lucide-react';
import { useId, useLayoutEffect } from 'react';
import { useEditHereActive } from '@/common/preview/edit-here';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { Switch } from '@/common/ui/fields/switch';
import { roleDisplayName } from '../model/editor-session';
import { useRoleEditorStore } from '../model/editor-store';
import { savedText, saveRoleEditor } from '../save/save-role';
import { supplyEditHere, toastPreviewWriteBlocks } from './preview-links';
import { useBackToEditor } from './use-back-to-editor';

/** Mounted only while a preview runs. */
export function VerComoStrip() {
  // React calls the function that each effect returns when the strip unmounts, so the end of the
  // preview also ends the toast redirection. The empty list keeps one subscription however often
  // the strip renders.
  useLayoutEffect(() => toastPreviewWriteBlocks(), []);
  // Carries the switch's choice to the screens: `setEditing` writes to the editor store, and this
  // subscription turns that into what `setEditHere` receives. Without it the switch would change
  // the store and nothing else.
  useLayoutEffect(() => supplyEditHere(), []);
  const { session, panelOpen, saving, setEditing, setPanelOpen, undo } = useRoleEditorStore();
  // With `||`, an empty preview name also falls back to the name in the editor session, which `??`
  // would not do.
  const name = useAuthStore(({ preview }) => preview?.name) || roleDisplayName(session);
  const isEditing = useEditHereActive();
  // Its reason disables only the save button below. Undoing and leaving need no server, so they
  // stay available.
  const network = useOnlineOnlyAction();
  const backToEditor = useBackToEditor();
  const switchId = useId();
  const Icon = isEditing ? Pencil : Eye;

  // The preview has to end before the save is sent, because writes are refused while it runs.
  // Leaving first also puts the user in the editor, where the details of a failure are shown.
  async function save() {
    backToEditor();
    // The strip may already be unmounted when the answer comes, since it lives only as long as the
    // preview. What follows therefore uses only the result and toasts, no state of this component.
    const result = await saveRoleEditor();
    if (result.ok) toast.success(savedText(result.changed));
    else toast.error(result.error.title, { description: 'Revisa el aviso en el editor del rol.' });
  }

  // The switch depends on `session.editable`, the other editing controls on `isEditing`.
  // "Deshacer" is disabled with a reason when the history has length 0 or there is no session;
  // with one entry the expression is false and the button works.
  return (
    <section
      aria-label="Vista previa de un rol"
      className="sticky top-2 z-20 flex flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-accent-tone bg-card bg-linear-to-r from-accent-soft to-accent-soft px-3.5 py-2 max-lg:top-16"
    >
      <Icon aria-hidden className="size-4 shrink-0 text-accent-tone" />
      <div className="min-w-48 flex-1">
        <p role="status" className="font-semibold wrap-anywhere">
          {isEditing ? `Editando el rol «${name}»` : `Estás viendo como: «${name}»`}
        </p>
        <p className="text-xs text-main/85">
          {isEditing
            ? 'Toca la etiqueta de cada menú, pestaña, botón o cifra para decidir si lo ve. Nada de la app se guarda.'
            : 'Así ve la app este rol. Nada de lo que hagas aquí se guarda.'}
        </p>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        {session?.editable && (
          <span className="mr-1 flex items-center gap-2 font-medium">
            <Switch id={switchId} checked={isEditing} onCheckedChange={setEditing} />
            <label htmlFor={switchId}>Editar aquí</label>
          </span>
        )}
        {isEditing && (
          <>
            <Button
              variant="neutral"
              size="small"
              className="lg:hidden"
              icon={<PanelRight aria-hidden />}
              aria-pressed={panelOpen}
              onClick={() => setPanelOpen(!panelOpen)}
            >
              Lo que no está a la vista
            </Button>
            <Button
              variant="neutral"
              size="small"
              icon={<Undo2 aria-hidden />}
              disabledReason={!session?.history.length && 'No hay nada que deshacer.'}
              onClick={undo}
            >
              Deshacer
            </Button>
          </>
        )}
        <Button variant="neutral" size="small" onClick={backToEditor}>
          Salir
        </Button>
        {isEditing && (
          <Button size="small" isLoading={saving} disabledReason={network.reason} onClick={() => void save()}>
            Guardar rol
          </Button>
        )}
      </div>
    </section>
  );
}
