/** The cards that reports are made of, and their shapes while they load. */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Skeleton, SkeletonLines } from '@/common/ui/feedback/skeleton';

/**
 * Gives reports a common frame: a card with a labelled header, titled sections inside it, a column
 * layout, and a placeholder while data loads. The pieces hold no state and fetch nothing; they
 * only arrange what they are given. The row of figures and its placeholder share one grid
 * definition, so the layout keeps its columns when the real tiles arrive.
 */
interface ReportCardProps extends Pick<ComponentProps<'section'>, 'ref' | 'className' | 'children'> {
  title: string;
  /** Right after the title: an icon or a badge. */
  mark?: ReactNode;
  description?: string;
  /** At the right of the header. */
  aside?: ReactNode;
}

/**
 * What remains in the rest is the ref and the class name, which go to the outer card; the children
 * go into its content.
 */
export function ReportCard({ title, mark, description, aside, children, ...card }: ReportCardProps) {
  // Links the card to its own title, which gives it an accessible name. A generated id keeps
  // several cards on one page from clashing, even with equal titles.
  const id = useId();
  return (
    <Card aria-labelledby={id} {...card}>
      <CardHeader className="flex-nowrap">
        <div className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-3 gap-y-1">
          <CardTitle id={id}>{title}</CardTitle>
          {mark && <span className="-ml-1 flex self-center">{mark}</span>}
          {description && <CardDescription>{description}</CardDescription>}
        </div>
        {aside}
      </CardHeader>
      <CardContent className="gap-4">{children}</CardContent>
    </Card>
  );
}

/** A titled part of a card. */
export const CardSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <div className="flex min-w-0 flex-col gap-3">
    <h3 className="text-sm font-medium text-secondary">{title}</h3>
    {children}
  </div>
);

/** Side by side on a wide window. */
export const Columns = ({ className, ...rest }: ComponentProps<'div'>) => (
  <div className={mergeClassNames('grid grid-cols-1 gap-3 lg:auto-cols-fr lg:grid-flow-col', className)} {...rest} />
);

/**
 * Two columns, and four on an extra-wide window, which suits rows of four tiles. The skeleton
 * below draws four for the same reason.
 */
export const FIGURE_ROW = 'grid grid-cols-2 gap-3 xl:grid-cols-4';

/**
 * The grey shapes say nothing to a screen reader, so the text is there for it alone, inside a
 * status region marked as busy.
 */
export const ReportSkeleton = ({ text }: { text: string }) => (
  <div role="status" aria-busy className="flex flex-col gap-3">
    <span className="sr-only">{text}</span>
    <div className={FIGURE_ROW}>
      {[0, 1, 2, 3].map((tile) => (
        <Card key={tile} className="h-25 gap-4 p-4">
          <Skeleton className="w-2/5" />
          <Skeleton className="h-5 w-3/5" />
        </Card>
      ))}
    </div>
    <Card className="h-80 p-4">
      <SkeletonLines lines={5} />
    </Card>
  </div>
);
