/** Stored instants as this computer writes date and time: for what happened on computers, not on the gym's calendar. */
import { parseDateTime } from './date-texts';

/** A text that is no date stays as it is. */
export const formatComputerTime = (stored: string): string => parseDateTime(stored)?.toLocaleString() ?? stored;
