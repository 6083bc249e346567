/** Temporary passwords for the portal: read out by telephone, so without characters that sound or look alike. */
import { isLongEnough } from '@/common/rules/people/password-length';
import { generateTempPassword } from '@/features/people/users/public/temp-password';

const SETS = ['abcdefghjkmnpqrstuvwxyz', 'ABCDEFGHJKLMNPQRSTUVWXYZ', '23456789'];

export const generateTemporaryPassword = (length = 10): string => generateTempPassword(length, SETS);

export const passwordOrGenerated = (typed: string): string =>
  isLongEnough(typed) ? typed.trim() : generateTemporaryPassword();
