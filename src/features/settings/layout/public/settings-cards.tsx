/** The cards of a settings page, and the notes that explain them. */
import type { ReactNode } from 'react';
import type { Read } from '@/common/async/read';
import { mergeClassNames } from '@/common/ui/class-names';
import { Disclosure } from '@/common/ui/controls/disclosure';
import { Card, CardContent, CardDescription, CardTitle } from '@/common/ui/display/card';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';

interface SettingsCardProps {
  title: string;
  description?: ReactNode;
  /** At the right of the title. */
  actions?: ReactNode;
  /** Shows grey shapes in place of its content. */
  isLoading?: boolean;
  /** The stored values that the content edits, and what they are: "el logo". The card shows when it can't read them. */
  stored?: { read: Read<unknown>; what: string };
  /** The content reaches the card's edges, as a table does. */
  flush?: boolean;
  children: ReactNode;
}

export function SettingsCard({
  title,
  description,
  actions,
  stored,
  isLoading = stored?.read.isLoading,
  flush,
  children,
}: SettingsCardProps) {
  const failure = stored && stored.read.data === undefined && stored.read.error;
  const content = failure ? (
    <FailedNotice
      title={`No se pudo leer ${stored.what}`}
      retry={() => void stored.read.refetch()}
      retrying={stored.read.isFetching}
    />
  ) : (
    children
  );
  return (
    <Card aria-label={title} aria-busy={isLoading || undefined} className={mergeClassNames(flush && 'overflow-hidden')}>
      <header className="flex items-start gap-3 px-4 pt-4">
        <div className="min-w-0 flex-1">
          <CardTitle>{title}</CardTitle>
          {description && <CardDescription>{description}</CardDescription>}
        </div>
        {actions && <div className="-my-1.5 flex min-h-8 items-center gap-2">{actions}</div>}
      </header>
      <CardContent className={flush ? 'px-0 pt-3 pb-0' : 'gap-3 pt-3'}>
        {isLoading ? <SkeletonLines /> : content}
      </CardContent>
    </Card>
  );
}

/** Two cards side by side, where there is room. */
export const CardPair = ({ children }: { children: ReactNode }) => (
  <div className="grid gap-3 lg:grid-cols-2">{children}</div>
);

/** A card with a column of notes beside it. */
export const WithNotes = ({ notes, children }: { notes: ReactNode; children: ReactNode }) => (
  <div className="grid items-start gap-3 lg:grid-cols-[2fr_1fr]">
    {children}
    <Card className="gap-4 p-4">{notes}</Card>
  </div>
);

export interface NoteProps {
  title: string;
  points?: readonly string[];
  children?: ReactNode;
}

export const Note = ({ title, points, children }: NoteProps) => (
  <div className="text-sm text-secondary">
    <h3 className="mb-0.5 font-medium text-main">{title}</h3>
    {children && <p>{children}</p>}
    {points && (
      <ul className="list-disc pl-4">
        {points.map((point) => (
          <li key={point}>{point}</li>
        ))}
      </ul>
    )}
  </div>
);

/** Set off from the fields of its card. */
export const Inset = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={mergeClassNames('rounded-control bg-recessed p-3', className)}>{children}</div>
);

/** Closed at first: how a page differs from its neighbour. */
export const ComparisonHelp = ({ title, sides }: { title: string; sides: readonly NoteProps[] }) => (
  <Card className="px-4">
    <Disclosure title={title}>
      <CardPair>
        {sides.map((side) => (
          <Inset key={side.title}>
            <Note {...side} />
          </Inset>
        ))}
      </CardPair>
    </Disclosure>
  </Card>
);

export const WORKSTATION_SCOPE = [
  'Se guarda SOLO en esta computadora',
  'Nombre del terminal para identificarlo',
  'Impresora conectada a este equipo',
  'Cada terminal puede tener impresora diferente',
];
