/** The photos that go with a request or a message, before they are sent. */
import { ImagePlus, X } from 'lucide-react';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { MAX_FOTOS_POR_ENVIO } from '@/common/rules/orders/message-limits';
import { mergeClassNames } from '@/common/ui/class-names';
import { onFirstClick } from '@/common/ui/double-clicks';
import { toast } from '@/common/ui/feedback/toast';
import { HeldPicture } from '@/features/members/photo/public/held-picture';

interface MiniaturaDeFotoProps {
  archivo: File;
  onQuitar: () => void;
  disabled?: boolean;
}

/**
 * The click goes through onFirstClick because removing a photo moves the next one into the same
 * place, where the second click of a double click would remove that one too.
 */
const MiniaturaDeFoto = ({ archivo, onQuitar, disabled }: MiniaturaDeFotoProps) => (
  <li className="relative size-16">
    <HeldPicture content={archivo} alt={archivo.name} className="size-full rounded-control object-cover" />
    <button
      type="button"
      aria-label="Quitar la foto"
      disabled={disabled}
      onClick={onFirstClick(onQuitar)}
      className="absolute -top-1.5 -right-1.5 flex size-5 items-center justify-center rounded-full border border-line bg-card text-secondary hover:text-main disabled:opacity-50"
    >
      <X aria-hidden className="size-3" />
    </button>
  </li>
);

/**
 * The caller owns the list: photos is its present content, and onChange receives the whole new
 * list, not just the additions.
 */
interface PhotoChoice {
  photos: readonly File[];
  onChange: (photos: File[]) => void;
  /** What the photos go with: "solicitud". */
  what: string;
}

/**
 * Adds the chosen files after the ones already held and cuts the result at the limit. The held
 * photos come first, so the cut falls on the latest choice: were the limit 5, with 4 held and 3
 * chosen, only the first of the 3 would stay.
 */
export function usePhotoChooser({ photos, onChange, what }: PhotoChoice) {
  return useFileChooser({
    accept: 'image/*',
    multiple: true,
    onFiles(chosen) {
      const all = [...photos, ...chosen];
      // Only tells the user about the cut. Filling the list exactly to the limit shows nothing.
      if (all.length > MAX_FOTOS_POR_ENVIO) toast.info(`Máximo ${MAX_FOTOS_POR_ENVIO} fotos por ${what}.`);
      onChange(all.slice(0, MAX_FOTOS_POR_ENVIO));
    },
  });
}

interface PhotoListProps {
  photos: readonly File[];
  /**
   * Receives the file itself and not its position; taking it out of the list is up to the caller.
   */
  onRemove: (photo: File) => void;
  disabled: boolean;
  /** Adds a tile that chooses more, while there may be more. */
  onAdd?: { open: () => void; disabled: boolean };
}

/**
 * Tiles are keyed by position because a File has no id and the same one may be chosen twice. The
 * tile that adds more goes away once the list is full, and comes back after a removal.
 */
export const PhotoList = ({ photos, onRemove, disabled, onAdd }: PhotoListProps) => (
  <ul className="flex flex-wrap gap-2.5 pt-1">
    {photos.map((photo, index) => (
      <MiniaturaDeFoto key={index} archivo={photo} disabled={disabled} onQuitar={() => onRemove(photo)} />
    ))}
    {onAdd && photos.length < MAX_FOTOS_POR_ENVIO && (
      <li>
        <button
          type="button"
          disabled={onAdd.disabled}
          onClick={onAdd.open}
          className={mergeClassNames(
            'flex size-16 flex-col items-center justify-center gap-1 rounded-control border border-dashed border-line-strong text-xs text-secondary',
            'not-disabled:hover:bg-hovered not-disabled:hover:text-main disabled:cursor-not-allowed disabled:opacity-50',
          )}
        >
          <ImagePlus aria-hidden className="size-4" />
          Agregar
        </button>
      </li>
    )}
  </ul>
);
