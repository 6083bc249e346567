/** A machine's photo on its page, where it is also added to one that was saved without. */
import { ImageOff } from 'lucide-react';
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { usePresignedImage } from '@/common/files/presigned-image';
import { useUrlDeArchivo } from '@/common/files/use-file-address';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { TIPOS_DE_FOTO_ADMITIDOS } from '@/common/rules/orders/message-limits';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { toast } from '@/common/ui/feedback/toast';
import { useUpdateEquipment } from './equipment';
import { equipmentPhotoService, validarFotoDeEquipo } from './equipment-photo';

/**
 * The key comes from the record by way of the parent, so after an upload the card learns of the
 * new photo through this prop.
 */
interface EquipmentPhotoCardProps {
  equipmentId: string;
  photoR2Key: string | null;
  canEdit: boolean;
}

/**
 * Shows the picked file first and the stored photo once the record points to it. A picked file
 * passes the check, is uploaded, and then its key is written to the machine.
 */
export function EquipmentPhotoCard({ equipmentId, photoR2Key, canEdit }: EquipmentPhotoCardProps) {
  const network = useOnlineOnlyAction();
  const updating = useUpdateEquipment();
  /** Shown until the record has its key. */
  const [picked, setPicked] = useState<{ file: File; before: string | null } | null>(null);
  // The preview lasts while the record still has the key it had at picking. With none before, it
  // shows while the key is null and ends when the key is set. The strict comparison matters when
  // nothing is picked: undefined is not null, so a machine without a photo doesn't reach for a
  // missing file.
  const preview = useUrlDeArchivo(picked?.before === photoR2Key ? picked.file : null);
  const stored = usePresignedImage(photoR2Key);
  // The preview goes first, or the old photo would stay visible during an upload that replaces it.
  const shown = preview ?? stored.url;

  // The upload comes before the update because the record needs the key that it returns. If the
  // upload fails, the record keeps its former photo.
  const uploading = useAction(async (file: File) => {
    // Set before the upload starts, so the picked photo is visible at once, together with the key
    // it is to replace.
    setPicked({ file, before: photoR2Key });
    try {
      const { r2Key, mimeType } = await equipmentPhotoService.uploadPhoto(file);
      await updating.mutateAsync({ id: equipmentId, data: { photoR2Key: r2Key, photoMimeType: mimeType } });
      toast.success('Foto actualizada');
    } catch (error) {
      // Drops the preview, so the card shows what is really stored: the former photo or none.
      setPicked(null);
      toast.error(messageForUser(error, 'No se pudo subir la foto'));
    }
  });
  const chooser = useFileChooser({
    accept: TIPOS_DE_FOTO_ADMITIDOS.join(','),
    // Takes only the first file. With an empty choice file is undefined, and neither branch runs.
    // The type is checked again because the accept list only narrows what the file window offers.
    onFiles([file]) {
      const refusal = file && validarFotoDeEquipo(file);
      if (refusal) toast.error(refusal);
      else if (file) uploading.mutate(file);
    },
  });

  // The button and the file input are there only for someone who may edit. Without a connection
  // the button is disabled and the reason stands below it, with a general text when the reason is
  // empty.
  return (
    <Card className="overflow-hidden">
      <div className="flex aspect-4/3 items-center justify-center bg-recessed">
        {shown ? (
          <img src={shown} alt="Foto del equipo" className="size-full object-cover" />
        ) : (
          <p className="flex flex-col items-center gap-1.5 text-sm text-secondary">
            <ImageOff aria-hidden className="size-5" />
            {stored.hasFailed ? 'No se pudo cargar la foto' : 'Sin foto'}
          </p>
        )}
      </div>
      {canEdit && (
        <div className="flex flex-col gap-1.5 p-3">
          {chooser.input}
          <Button
            variant="neutral"
            className="w-full"
            isLoading={uploading.isPending}
            disabled={network.blocked}
            onClick={chooser.open}
          >
            {uploading.isPending ? 'Subiendo…' : photoR2Key ? 'Cambiar foto' : 'Agregar foto'}
          </Button>
          {network.blocked && (
            <p className="text-xs text-secondary">
              {network.reason || 'Sin conexión.'} Puedes agregar la foto más tarde desde aquí.
            </p>
          )}
        </div>
      )}
    </Card>
  );
}
