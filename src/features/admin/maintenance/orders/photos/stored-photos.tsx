/** Photos that an order already has. */
import { ImageOff, LoaderCircle } from 'lucide-react';
import { usePresignedImage } from '@/common/files/presigned-image';
import { ExternalLink } from '@/common/links/outside-links';
import { mergeClassNames } from '@/common/ui/class-names';

const TILE =
  'flex aspect-square items-center justify-center overflow-hidden rounded-control border border-line bg-recessed';

/**
 * Waits until there is both a url for the image and an address for the link. They are kept apart
 * because a renewal changes only the address: the picture on screen isn't loaded again, while the
 * link opens with a signature that is still fresh.
 */
function FotoDeOrden({ r2Key }: { r2Key: string }) {
  const { url, address } = usePresignedImage(r2Key);
  if (!url || !address)
    return (
      <span role="img" aria-label="Cargando la foto" className={TILE}>
        <LoaderCircle aria-hidden className="size-4 animate-spin text-secondary" />
      </span>
    );
  return (
    <ExternalLink
      href={address}
      target="_blank"
      rel="noopener noreferrer"
      detail="Abrir la foto"
      aria-label="Abrir la foto en grande"
      className={TILE}
    >
      <img src={url} alt="Foto de la orden" className="size-full object-cover" />
    </ExternalLink>
  );
}

interface FotosDeOrdenProps {
  r2Keys: readonly string[];
  /** Shown when there are none. */
  vacio?: string;
  className?: string;
}

/**
 * Without photos it shows vacio, or nothing at all if that wasn't given. The storage key is also
 * the React key, so r2Keys must not repeat one; a different key gets a new tile instead of reusing
 * the old one's state.
 */
export function FotosDeOrden({ r2Keys, vacio, className }: FotosDeOrdenProps) {
  if (r2Keys.length === 0)
    return (
      vacio && (
        <p className="flex items-center gap-1.5 text-sm text-secondary">
          <ImageOff aria-hidden className="size-4" />
          {vacio}
        </p>
      )
    );
  return (
    <div className={mergeClassNames('grid grid-cols-4 gap-2', className)}>
      {r2Keys.map((key) => (
        <FotoDeOrden key={key} r2Key={key} />
      ))}
    </div>
  );
}
