/** What happened to a record, as a list of events and messages. Wrap it in `DataView` for the states of its read. */
import type { ReactNode } from 'react';
import { formatMoney, type MaybeMasked } from '../../money/money-display';
import { mergeClassNames } from '../class-names';

export type EventTone = 'neutral' | 'info' | 'warning' | 'success' | 'brand';

const DOTS: Record<EventTone, string> = {
  neutral: 'bg-secondary/60',
  info: 'bg-info',
  warning: 'bg-warning',
  success: 'bg-success',
  brand: 'bg-accent',
};

/** Keeps typed line breaks, and breaks a long address instead of widening the sheet. */
const TYPED_TEXT = 'whitespace-pre-wrap wrap-anywhere';

export const EventLog = ({ label, children }: { label: string; children: ReactNode }) => (
  <ol aria-label={label} className="flex flex-col gap-3">
    {children}
  </ol>
);

interface EventEntryProps {
  author?: string;
  title: ReactNode;
  /** Already formatted. */
  time: string;
  tone?: EventTone;
  /** An `Avatar` or an icon in place of the dot, joined to the next one by a line. */
  marker?: ReactNode;
  detail?: ReactNode;
  amount?: { label: string; value: MaybeMasked } | null;
  /** Attachments. */
  children?: ReactNode;
}

export const EventEntry = ({
  author,
  title,
  time,
  tone = 'neutral',
  marker,
  detail,
  amount,
  children,
}: EventEntryProps) => (
  <li className="group/event flex gap-2.5">
    <div aria-hidden className="flex shrink-0 flex-col items-center">
      <div className="flex h-7 items-center">
        {marker ?? <span className={mergeClassNames('size-2 rounded-full', DOTS[tone])} />}
      </div>
      {marker && <span className="mt-0.5 -mb-2.5 w-px flex-1 bg-line-strong group-last/event:hidden" />}
    </div>
    <div className="flex min-w-0 flex-1 flex-col gap-0.5 pt-1">
      <p className="flex flex-wrap items-baseline justify-between gap-x-3">
        <span className="wrap-anywhere">
          {author && (
            <>
              <span className="font-semibold">{author}</span> ·{' '}
            </>
          )}
          {title}
        </span>
        <span className="text-xs text-secondary tabular-nums">{time}</span>
      </p>
      {detail && <p className={mergeClassNames('text-secondary', TYPED_TEXT)}>{detail}</p>}
      {amount && (
        <p className="font-medium tabular-nums">
          {amount.label}: {formatMoney(amount.value)}
        </p>
      )}
      {children}
    </div>
  </li>
);

interface EventMessageProps {
  author: string;
  time: string;
  /** From the other party: shown at the left. The gym's own messages are at the right. */
  incoming?: boolean;
  text?: string | null;
  /** Attachments. */
  children?: ReactNode;
}

export const EventMessage = ({ author, time, incoming, text, children }: EventMessageProps) => (
  <li
    className={mergeClassNames(
      'flex max-w-[85%] flex-col gap-0.5 rounded-card px-3 py-2',
      incoming ? 'self-start rounded-bl-sm bg-recessed' : 'self-end rounded-br-sm bg-accent-soft',
    )}
  >
    <p className="text-xs font-medium">
      {author} · {time}
    </p>
    {text && <p className={TYPED_TEXT}>{text}</p>}
    {children}
  </li>
);
