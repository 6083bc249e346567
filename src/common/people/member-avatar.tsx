/** A person's photo, or the initials, wherever people are shown. */
import { usePresignedImageUrl } from '../files/presigned-image';
import { Avatar } from '../ui/display/avatar';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '../ui/overlays/dialog';
import { initialsOf } from './person-name';

/** Anything else that is stored as a picture is never fetched. */
const MEMBER_PHOTO_PREFIX = 'members/photos/';

export interface MemberAvatarProps {
  /** The stored photo's key. */
  foto?: string | null;
  nombre: string;
  iniciales?: string;
  className?: string;
}

const photoKeyOf = (foto: string | null | undefined) => (foto?.startsWith(MEMBER_PHOTO_PREFIX) ? foto : null);

export function MemberAvatar({ foto, nombre, iniciales = initialsOf(nombre), className }: MemberAvatarProps) {
  return <Avatar initials={iniciales} src={usePresignedImageUrl(photoKeyOf(foto))} className={className} />;
}

/** Opens the photo in large, to compare it with the person at the desk. */
export function ZoomableMemberAvatar({ detalle, ...props }: MemberAvatarProps & { detalle?: string }) {
  if (!photoKeyOf(props.foto)) return <MemberAvatar {...props} />;
  const label = `Ver la foto de ${props.nombre}`;
  return (
    <Dialog>
      <DialogTrigger aria-label={label} title={label} className="cursor-zoom-in rounded-full">
        <MemberAvatar {...props} />
      </DialogTrigger>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{props.nombre}</DialogTitle>
          {detalle && <DialogDescription>{detalle}</DialogDescription>}
        </DialogHeader>
        <MemberAvatar {...props} className="aspect-square size-full rounded-card text-3xl" />
      </DialogContent>
    </Dialog>
  );
}
