/** Grey shapes of what is coming. */
import { mergeClassNames } from '../class-names';

export const Skeleton = ({ className }: { className?: string }) => (
  <div
    aria-hidden
    className={mergeClassNames('h-3 animate-pulse rounded-sm bg-recessed dark:bg-line-strong', className)}
  />
);

const WIDTHS = ['w-3/5', 'w-4/5', 'w-2/5', 'w-2/3'];

/** The shape of a text or a short list. */
export const SkeletonLines = ({ lines = 4, className }: { lines?: number; className?: string }) => (
  <div className={mergeClassNames('flex flex-col gap-3', className)}>
    {Array.from({ length: lines }, (_, line) => (
      <Skeleton key={line} className={WIDTHS[line % WIDTHS.length]} />
    ))}
  </div>
);

/** The shape of table rows, as high as the rows to come. */
export const SkeletonRows = ({ rows = 10, columns = 5 }: { rows?: number; columns?: number }) => (
  <div className="divide-y divide-line">
    {Array.from({ length: rows }, (_, row) => (
      <div key={row} className="flex h-9 items-center gap-6 px-4">
        {Array.from({ length: columns }, (_cell, column) => (
          <div key={column} className={column === 0 ? 'flex-2' : 'flex-1'}>
            <Skeleton className={WIDTHS[(row + column) % WIDTHS.length]} />
          </div>
        ))}
      </div>
    ))}
  </div>
);
