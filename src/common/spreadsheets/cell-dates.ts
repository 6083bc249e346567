/** Reads a date cell as the day that the sheet shows, whatever the computer's time zone. */
import { twoDigits } from '../days/clock-times';

const DAY_WITH_OPTIONAL_TIME =
  /^(\d{4}-\d{2}-\d{2})(?:(?:T|\s+)(?:[01]?\d|2[0-3]):[0-5]\d(?::[0-5]\d(?:\.\d+)?)?(?:\s*[aApP]\.?\s?[mM]\.?)?)?$/;

/** 31 December 9999. */
const LAST_SERIAL = 2_958_465;
const DAYS_FROM_1900_TO_1904 = 1462;
/** The 1900 system counts a 29 February 1900, which never existed. */
const FALSE_LEAP_DAY = 60;
/** A ten-thousandth of a second: a whole day written with floating-point noise. */
const NOISE_IN_DAYS = 1e-4 / 86_400;

function dayOfSerial(serial: number, is1904: boolean): string {
  const whole = Math.floor(serial);
  const days = whole + (1 - (serial - whole) < NOISE_IN_DAYS ? 1 : 0) + (is1904 ? DAYS_FROM_1900_TO_1904 : 0);
  if (days === 0) return '1900-01-00';
  if (days === FALSE_LEAP_DAY) return '1900-02-29';
  const date = new Date(Date.UTC(1900, 0, days > FALSE_LEAP_DAY ? days - 1 : days));
  return [date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate()].map(twoDigits).join('-');
}

/** "yyyy-MM-dd" where the cell holds a day, else the cell as text. The caller checks that the day exists. */
export function normalizarFechaDeCelda(value: unknown, is1904 = false): string {
  if (typeof value === 'string') return DAY_WITH_OPTIONAL_TIME.exec(value.trim())?.[1] ?? value;
  const isSerial = typeof value === 'number' && value >= 0 && value <= LAST_SERIAL;
  return isSerial ? dayOfSerial(value, is1904) : String(value);
}
