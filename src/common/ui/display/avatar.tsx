/** A person's photo, or the initials while there is none. */
import { Avatar as Base } from '@base-ui/react/avatar';
import { mergeClassNames } from '../class-names';

export const Avatar = ({ initials, src, className }: { initials: string; src?: string | null; className?: string }) => (
  <Base.Root
    aria-hidden
    className={mergeClassNames(
      'inline-flex size-7 shrink-0 items-center justify-center overflow-hidden rounded-full bg-tint text-xs font-semibold text-accent-tone select-none',
      className,
    )}
  >
    {/* Mounted from the start, so that the page learns of a photo that can't be loaded and may ask for it again. */}
    {src && (
      <Base.Image
        keepMounted
        src={src}
        alt=""
        className="size-full object-cover data-error:hidden data-loading:hidden"
      />
    )}
    <Base.Fallback>{initials}</Base.Fallback>
  </Base.Root>
);
