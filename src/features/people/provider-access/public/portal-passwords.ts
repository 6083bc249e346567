/** Temporary passwords for the portal: read out by telephone, so without characters that sound or look alike. */
import { generateTempPassword, TEMP_PASSWORD_MIN_LENGTH } from '@/features/people/users/public/temp-password';

const SETS = ['abcdefghjkmnpqrstuvwxyz', 'ABCDEFGHJKLMNPQRSTUVWXYZ', '23456789'];

export const generateTemporaryPassword = (length = 10): string => generateTempPassword(length, SETS);

export const isLongEnough = (password: string): boolean => password.trim().length >= TEMP_PASSWORD_MIN_LENGTH;

export const passwordOrGenerated = (typed: string): string =>
  isLongEnough(typed) ? typed.trim() : generateTemporaryPassword();
