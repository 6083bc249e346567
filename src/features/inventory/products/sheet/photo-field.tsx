/** A product's picture. That of a stored product changes at once; that of a new one waits until the product is saved. */
import { ImagePlus, Pencil, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { DropArea } from '@/common/files/drop-area';
import { MEGABYTE } from '@/common/files/file-checks';
import { usePresignedImageUrl } from '@/common/files/presigned-image';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { useFileDrop } from '@/common/files/use-file-drop';
import { Button } from '@/common/ui/controls/button';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { toast } from '@/common/ui/feedback/toast';
import { useUrlDeArchivo } from '../public/till-preview';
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
  const isClosed = isBusy || Boolean(disabled);

  const stored = usePresignedImageUrl(isChanged || pendingImage ? null : currentImageUrl);
  const picked = useUrlDeArchivo(pendingImage ?? (isChanged ? changed.to : null));
  const shown = picked ?? stored;

  async function take([file]: File[]) {
    if (!file || isClosed) return;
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

  const chooser = useFileChooser({ accept: TIPOS_DE_FOTO.join(','), onFiles: take });
  const { isDragging, dropProps } = useFileDrop({ isClosed, onFiles: take });
  return (
    <div {...dropProps} role="group" aria-label="Foto del producto" className="size-32">
      {chooser.input}
      {shown ? (
        <div className="group/photo relative size-full overflow-hidden rounded-control border border-line">
          <img src={shown} alt="Foto del producto" className="size-full object-cover" />
          {isBusy ? (
            <LoadingSpinner text="Procesando…" className="absolute inset-0 bg-card/85" />
          ) : (
            <div className="absolute inset-x-0 bottom-0 flex justify-center gap-1 bg-card/85 p-1 opacity-0 transition-opacity group-focus-within/photo:opacity-100 group-hover/photo:opacity-100">
              <Button
                size="small"
                variant="neutral"
                aria-label="Cambiar foto"
                title="Cambiar foto"
                icon={<Pencil aria-hidden />}
                disabled={isClosed}
                onClick={chooser.open}
              />
              <Button
                size="small"
                variant="neutral"
                aria-label="Quitar foto"
                title="Quitar foto"
                icon={<Trash2 aria-hidden />}
                disabled={isClosed}
                onClick={remove}
              />
            </div>
          )}
          {isDragging && (
            <p className="pointer-events-none absolute inset-0 flex items-center justify-center bg-accent-soft text-sm font-medium">
              Suelta la foto
            </p>
          )}
        </div>
      ) : (
        <DropArea
          isDragging={isDragging}
          isClosed={isClosed}
          onClick={chooser.open}
          title="JPG, PNG, WebP o GIF, máx. 5 MB"
          className="size-full min-h-0 p-2"
        >
          <ImagePlus aria-hidden className="size-5 text-secondary" />
          <span className="text-sm font-medium">{isDragging ? 'Suelta la foto' : 'Agregar foto'}</span>
          <span className="text-xs text-secondary">Opcional</span>
        </DropArea>
      )}
    </div>
  );
}
