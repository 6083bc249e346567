/** The tones of purchase and maintenance orders as badge colours. */
import type { BadgeColor } from '../ui/display/badge';
import type { EventTone } from '../ui/display/event-log';

export const TONOS_DE_ORDEN: Record<EventTone, BadgeColor> = {
  neutral: 'default',
  info: 'blue',
  warning: 'orange',
  success: 'green',
  brand: 'purple',
};
