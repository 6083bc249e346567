/** Stands in place of the import while it can't begin. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';

/**
 * The loading tile turns whatever svg it is given, so the caller passes a plain icon.
 */
const TILES = {
  default: 'bg-recessed text-secondary',
  loading: 'bg-accent-soft text-accent-tone [&_svg]:animate-spin',
  error: 'bg-danger-soft text-danger',
};

interface ImportStateScreenProps {
  icon: ReactNode;
  title: string;
  description: string;
  action?: ReactNode;
  /**
   * Taken from the keys of `TILES`, so a new tile is a new variant without a second list to keep.
   */
  variant?: keyof typeof TILES;
}

/**
 * The error variant has the role `alert`, which screen readers announce at once; the others are a
 * `status`, which waits its turn.
 */
export const ImportStateScreen = ({
  icon,
  title,
  description,
  action,
  variant = 'default',
}: ImportStateScreenProps) => (
  <div
    role={variant === 'error' ? 'alert' : 'status'}
    className="m-auto flex max-w-sm flex-col items-center gap-1 p-6 text-center"
  >
    <span
      aria-hidden
      className={mergeClassNames(
        'mb-2 flex size-12 items-center justify-center rounded-card [&_svg]:size-6',
        TILES[variant],
      )}
    >
      {icon}
    </span>
    <h2 className="text-xl font-semibold">{title}</h2>
    <p className="text-secondary">{description}</p>
    {action && <div className="mt-3">{action}</div>}
  </div>
);
