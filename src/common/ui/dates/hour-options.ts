/** The choices of an hour picker. */
import { twoDigits } from '../../days/clock-times';
export const HOUR_OPTIONS = Array.from({ length: 24 }, (_, hour) => ({
  value: String(hour),
  label: `${twoDigits(hour)}:00`,
}));
