/** Takes, changes or removes the photo of a member who is already registered. */
import { Camera, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { explainUnknownMember } from '@/features/members/records/public/members-writes-service';
import { errorMessageOr } from '@main/bridge/envelope';
import { guardarFotoDelSocio, LIMITE_DE_SUBIDA_MS, subirFotoDelSocio } from './member-photo-upload';
import { CapturaDeFotoDialog } from './photo-capture-dialog';

/** Null removes the photo. */
async function savePhoto(memberId: string, photo: Blob | null) {
  // With null nothing is uploaded: `photo && …` is null itself and goes on as the key. A failed
  // upload throws, and is turned here into a result like the server's own, so the caller has a
  // single kind of failure to handle.
  try {
    const key = photo && (await subirFotoDelSocio(photo, AbortSignal.timeout(LIMITE_DE_SUBIDA_MS)));
    return await guardarFotoDelSocio(memberId, key);
  } catch (error) {
    return notSentResult(errorMessageOr(error, 'No se pudo subir la foto'));
  }
}

/** `foto` is the stored photo's key. */
export function MemberPhotoActions({ memberId, foto }: { memberId: string; foto: string | null }) {
  const [dialog, setDialog] = useState<'capture' | 'remove' | null>(null);
  // What the server answered, until the member's row arrives with it or with a newer change.
  const [saved, setSaved] = useState<{ conFoto: boolean; desde: string | null } | null>(null);
  // Drops the answer once the row agrees with it or its key has moved on from the one seen at
  // saving. After a first photo, `saved` is { conFoto: true, desde: null } while `foto` is still
  // null, so it is kept; when the row brings a key, both sides are true and it goes. Setting state
  // while rendering is fine here because the condition is false the next time.
  if (saved && (saved.conFoto === Boolean(foto) || saved.desde !== foto)) setSaved(null);
  // The server's answer wins over the row, so the buttons change without waiting for the row to
  // catch up.
  const hasPhoto = saved?.conFoto ?? Boolean(foto);

  const save = useServerAction({
    send: (photo: Blob | null) => savePhoto(memberId, photo),
    failure: 'No se pudo guardar la foto',
    // For a network error `guardarFotoDelSocio` has already written a message saying that the
    // photo may have been stored, so it is shown as it is.
    explain: (error) => (error.code === 'NETWORK_ERROR' ? error.message : explainUnknownMember(error)),
    onSuccess({ profilePictureUrl }, photo) {
      // Remembers the key the row has now; a different one later means that a newer change has
      // arrived.
      setSaved({ conFoto: Boolean(profilePictureUrl), desde: foto });
      toast.success(photo ? 'Foto actualizada' : 'Foto quitada');
    },
    onError: ({ message }) => toast.error(message),
  });
  // `disabledReason` is false while nothing blocks saving, and otherwise the reason, for both
  // buttons alike.
  const look = { size: 'small', text: true, disabledReason: save.blocked && save.reason } as const;

  return (
    <div className="flex justify-center gap-1">
      <Button {...look} icon={<Camera aria-hidden />} isLoading={save.isPending} onClick={() => setDialog('capture')}>
        {hasPhoto ? 'Cambiar foto' : 'Tomar foto'}
      </Button>
      {hasPhoto && (
        <Button
          {...look}
          variant="neutral"
          icon={<Trash2 aria-hidden />}
          disabled={save.isPending}
          onClick={() => setDialog('remove')}
        >
          Quitar foto
        </Button>
      )}
      <CapturaDeFotoDialog open={dialog === 'capture'} onOpenChange={() => setDialog(null)} onFoto={save.mutate} />
      <ConfirmDialog
        open={dialog === 'remove'}
        onOpenChange={() => setDialog(null)}
        title="¿Quitar la foto?"
        description="El socio se verá con sus iniciales en la lista, la ficha y la entrada."
        actionLabel="Quitar foto"
        variant="danger"
        onConfirm={() => save.mutate(null)}
      />
    </div>
  );
}
