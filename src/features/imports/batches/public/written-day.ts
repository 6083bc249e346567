import { esFechaDeCalendario } from '@/common/days/calendar-days';

/** A field for days shows "02/01/2027" as empty, so its message says what the file has there. */
export function withWrittenDay(message: string, written: string): string {
  const text = written.trim();
  const isShown: boolean = text === '' || esFechaDeCalendario(text);
  return isShown ? message : `${message}. El archivo dice «${text}»`;
}
