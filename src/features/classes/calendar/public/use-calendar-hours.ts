/** The hours that a calendar draws, remembered on this computer. */
import { useState } from 'react';
import { isPreviewActive } from '@/common/preview/preview-writes';

export interface CalendarHours {
  /** 0 to 23, as the last, which is drawn whole. */
  startHour: number;
  endHour: number;
}

function storedHours(storageKey: string, defaults: CalendarHours): CalendarHours {
  try {
    // Stored values are laid over the defaults, so with nothing stored the defaults stand, and a
    // missing hour is filled from them.
    return { ...defaults, ...(JSON.parse(localStorage.getItem(storageKey) ?? '{}') as Partial<CalendarHours>) };
  } catch (error) {
    console.error('Error loading calendar config:', error);
    return defaults;
  }
}

export function useCalendarHours(storageKey: string, defaults: CalendarHours) {
  // Read once, when the component mounts: a later change of `storageKey` or `defaults` doesn't
  // load the hours again.
  const [hours, setHours] = useState(() => storedHours(storageKey, defaults));
  const change = (startHour: number, endHour: number) => {
    const next = { startHour, endHour };
    setHours(next);
    // In a preview the calendar still changes on screen, but nothing is stored.
    if (isPreviewActive()) return;
    try {
      // Storage may be full or blocked; the new hours then still hold until the component
      // unmounts.
      localStorage.setItem(storageKey, JSON.stringify(next));
    } catch (error) {
      console.error('Error saving calendar config:', error);
    }
  };
  return [hours, change] as const;
}
