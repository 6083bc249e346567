/** The colours that the gym chose for its events: an edge and a tint, on which the text keeps its contrast. */
import type { CSSProperties, ReactNode } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import type { GymCalendarEvent } from './gym-events';

/**
 * Border and tint both read the CSS variable `--event`, so an element with these classes also
 * needs the style from `colored`.
 */
const TINTED = 'rounded-sm border-l-3 border-(--event) bg-[color-mix(in_srgb,var(--event)_14%,transparent)] text-main';

/**
 * The cast is needed because `CSSProperties` declares no custom properties such as `--event`.
 */
const colored = (color: string) => ({ '--event': color }) as CSSProperties;

export const ColorLabel = ({ color, children }: { color: string; children: ReactNode }) => (
  <span
    style={colored(color)}
    className={mergeClassNames(TINTED, 'inline-block w-fit px-2 py-0.5 text-xs font-medium')}
  >
    {children}
  </span>
);

interface EventBadgeProps {
  event: GymCalendarEvent;
  /**
   * `badge` is the button itself, even when the click lands on something inside it.
   */
  onOpen: (event: GymCalendarEvent, badge: HTMLElement) => void;
}

/**
 * A long title is cut to one line, so the `title` attribute keeps the whole of it within reach.
 */
export const EventBadge = ({ event, onOpen }: EventBadgeProps) => (
  <button
    type="button"
    title={event.title}
    style={colored(event.color)}
    className={mergeClassNames(TINTED, 'block w-full shrink-0 truncate px-1.5 text-left text-xs leading-5')}
    onClick={({ currentTarget }) => onOpen(event, currentTarget)}
  >
    {event.title}
  </button>
);
