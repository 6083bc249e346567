/** One entry of the page's lists: what happened, what to do, and the technical detail for support. */
import { ChevronRight } from 'lucide-react';
import { useState, type ReactNode } from 'react';

interface SyncIssueProps {
  title: string;
  /** When and where. */
  origin: string;
  badges: ReactNode;
  /** Facts for support, made only when somebody opens them. */
  technical: () => ReactNode;
  actions?: ReactNode;
  children: ReactNode;
}

/**
 * The entry is an li, so it belongs inside a list. The technical function is handed on uncalled,
 * so a long list of entries builds none of its support text up front. Without actions their
 * wrapper is left out too, and the detail takes the whole row.
 */
export const SyncIssue = ({ title, origin, badges, technical, actions, children }: SyncIssueProps) => (
  <li className="flex flex-col gap-2 px-4 py-3">
    <div className="flex items-start gap-3">
      <div className="min-w-0 flex-1">
        <h3 className="font-medium">{title}</h3>
        <p className="text-sm text-secondary tabular-nums">{origin}</p>
      </div>
      <div className="flex shrink-0 gap-1.5">{badges}</div>
    </div>
    <div className="flex max-w-4xl flex-col gap-1">{children}</div>
    <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
      <TechnicalDetail content={technical} />
      {actions && <div className="flex gap-2">{actions}</div>}
    </div>
  </li>
);

/**
 * The browser opens and closes the details element by itself; onToggle copies its state into
 * isOpen, and the content exists only while that is true. Closing removes it and opening again
 * calls content anew. While open, content runs on each render of this component, so it should be
 * cheap, and it must not call hooks: they would run in some renders and not in others.
 */
function TechnicalDetail({ content }: { content: () => ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <details className="min-w-0 flex-1 text-sm" onToggle={(event) => setOpen(event.currentTarget.open)}>
      <summary className="flex h-8 w-fit cursor-pointer items-center gap-1 rounded-sm text-secondary select-none hover:text-main">
        <ChevronRight aria-hidden className="size-3.5 transition-[rotate] in-open:rotate-90" />
        Ver detalle técnico
      </summary>
      {isOpen && <div className="flex flex-col gap-1 py-1 wrap-anywhere">{content()}</div>}
    </details>
  );
}

export const RecordName = ({ children }: { children: string }) => (
  <p className="line-clamp-2 font-medium wrap-anywhere">{children}</p>
);

/** A longer text under its name. */
export const TechnicalText = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className="mt-1">
    <p className="font-medium">{name}</p>
    <pre className="mt-1 max-h-80 overflow-auto rounded-control bg-recessed p-2.5 text-xs whitespace-pre-wrap">
      {children}
    </pre>
  </div>
);
