/** The photo in a machine's form. It is uploaded when the form is saved. */
import { PhotoTile } from '@/common/files/photo-tile';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { useUrlDeArchivo } from '@/common/files/use-file-address';
import { TIPOS_DE_FOTO_ADMITIDOS } from '@/common/rules/orders/message-limits';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { toast } from '@/common/ui/feedback/toast';
import { type CambioDeFoto, validarFotoDeEquipo } from './equipment-photo';

/**
 * Shows the photo and turns each pick or removal into a `CambioDeFoto` that the parent holds. The
 * stored image is asked for only under 'keep' and the picked file only under 'replace', so
 * 'remove' shows neither.
 */
interface EquipmentPhotoFieldProps {
  currentKey: string | null;
  change: CambioDeFoto;
  onChange: (change: CambioDeFoto) => void;
}

export function EquipmentPhotoField({ currentKey, change, onChange }: EquipmentPhotoFieldProps) {
  const network = useOnlineOnlyAction();
  const stored = usePresignedImageUrl(change.kind === 'keep' ? currentKey : null);
  const picked = useUrlDeArchivo(change.kind === 'replace' ? change.file : null);

  // A refused file only raises a toast; the change held so far stays as it was.
  function take(file: File) {
    const refusal = validarFotoDeEquipo(file);
    if (refusal) toast.error(refusal);
    else onChange({ kind: 'replace', file });
  }

  // Removing a picked file brings the stored photo back ('keep') if there is one. In the other
  // cases the change becomes 'remove', which clears the key on saving.
  return (
    <PhotoTile
      label="Foto del equipo"
      shown={picked ?? stored}
      accept={TIPOS_DE_FOTO_ADMITIDOS}
      title="JPG, PNG o WebP, hasta 5 MB"
      isClosed={network.blocked}
      closedReason={network.reason}
      closedTexts={['Sin conexión', 'Agrégala después']}
      mayAlwaysRemove
      onFile={take}
      onRemove={() => onChange({ kind: change.kind === 'replace' && currentKey ? 'keep' : 'remove' })}
    />
  );
}
