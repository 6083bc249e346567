/** A product's picture. That of a stored product changes at once; that of a new one waits until the product is saved. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { MEGABYTE } from '@/common/files/file-checks';
import { PhotoTile } from '@/common/files/photo-tile';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { useUrlDeArchivo } from '@/common/files/use-file-address';
import { toast } from '@/common/ui/feedback/toast';
import { useBorrarImagenDeProducto, useSubirImagenDeProducto } from '../public/use-product-changes';

const TIPOS_DE_FOTO = ['image/jpeg', 'image/png', 'image/webp', 'image/gif'];
const TAMANO_MAXIMO_DE_FOTO = 5 * MEGABYTE;

interface FotoDelProductoProps {
  /** Absent while the product is being created. */
  productId?: string;
  /** The key of the stored picture. */
  currentImageUrl?: string | null;
  /** After a stored picture was replaced or removed. */
  onImageChange?: () => void;
  /** Of a product that is being created. */
  pendingImage?: File | null;
  onPendingImageChange?: (file: File | null) => void;
  disabled?: boolean;
}

export function FotoDelProducto(props: FotoDelProductoProps) {
  const {
    productId,
    currentImageUrl = null,
    onImageChange,
    pendingImage = null,
    onPendingImageChange,
    disabled,
  } = props;
  const uploading = useSubirImagenDeProducto();
  const removing = useBorrarImagenDeProducto();
  /** Shown from the choice on until the sync brings the product's new key. */
  const [changed, setChanged] = useState<{ from: string | null; to: File | null } | null>(null);
  const isChanged = changed !== null && changed.from === currentImageUrl;
  const isBusy = uploading.isPending || removing.isPending;

  const stored = usePresignedImageUrl(isChanged || pendingImage ? null : currentImageUrl);
  const picked = useUrlDeArchivo(pendingImage ?? (isChanged ? changed.to : null));
  const shown = picked ?? stored;

  async function take(file: File) {
    if (!TIPOS_DE_FOTO.includes(file.type))
      return void toast.error('Tipo de archivo no soportado', {
        description: 'Solo se permiten imágenes JPG, PNG, WebP o GIF',
      });
    if (file.size > TAMANO_MAXIMO_DE_FOTO)
      return void toast.error('Archivo muy grande', { description: 'El tamaño máximo permitido es 5MB' });
    if (!productId) return onPendingImageChange?.(file);
    setChanged({ from: currentImageUrl, to: file });
    try {
      await uploading.mutateAsync({ productId, file });
      toast.success('Imagen actualizada');
      onImageChange?.();
    } catch (error) {
      setChanged(null);
      toast.error('Error al subir imagen', { description: messageForUser(error, 'Error desconocido') });
    }
  }

  async function remove() {
    if (!productId) return onPendingImageChange?.(null);
    try {
      await removing.mutateAsync(productId);
      setChanged({ from: currentImageUrl, to: null });
      toast.success('Imagen eliminada');
      onImageChange?.();
    } catch (error) {
      toast.error('Error al eliminar imagen', { description: messageForUser(error, 'Error desconocido') });
    }
  }

  return (
    <PhotoTile
      label="Foto del producto"
      shown={shown}
      accept={TIPOS_DE_FOTO}
      title="JPG, PNG, WebP o GIF, máx. 5 MB"
      isBusy={isBusy}
      isClosed={disabled}
      onFile={take}
      onRemove={remove}
    />
  );
}
