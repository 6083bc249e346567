/** The personal data as a form, and what of it goes to the server. */
import { z } from 'zod';
import type { DayString } from '@/common/days/calendar-days';
import { EMAIL_NEEDED } from '@/common/rules/people/staff-email';
import { BAD_DAY_TEXT } from '@/common/ui/fields/bad-text';
import { PARTIAL_DAY } from '@/common/ui/fields/partial-day-input';
import { type AnyMember, memberPersonalInfo } from '@/features/members/records/public/member-record';
import { birthDateLimits, validateIdentity } from '@/features/people/identity/public/identity-rules';

const FIELDS = ['firstName', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address', 'colonyId'] as const;

export type PersonalForm = Record<(typeof FIELDS)[number], string>;

export function personalFormOf(member: AnyMember): PersonalForm {
  const { firstName, lastName, email, phone, birthDate, gender, address, colonyId = '' } = memberPersonalInfo(member);
  return { firstName, lastName, email, phone, birthDate: birthDate.slice(0, 10), gender, address, colonyId };
}

/** Only what was changed is checked: an odd value from an import must not block a change of something else. */
export const personalSchemaOf = (stored: PersonalForm, today: DayString, needsEmail: boolean) =>
  z.custom<PersonalForm>().superRefine((values, context) => {
    const collect = (['email', 'phone'] as const).filter((field) => values[field] !== stored[field]);
    const { errors } = validateIdentity({ ...values, colonyName: '' }, { collect, required: [], hoy: today });
    if (needsEmail && stored.email && !values.email.trim()) errors.email = EMAIL_NEEDED;
    if (!values.firstName.trim()) errors.firstName = 'El nombre es obligatorio';
    if (values.birthDate === PARTIAL_DAY) errors.birthDate = BAD_DAY_TEXT;
    else if (values.birthDate && values.birthDate !== stored.birthDate) {
      if (values.birthDate > today) errors.birthDate = 'La fecha de nacimiento no puede ser futura';
      if (values.birthDate < birthDateLimits(today).min) errors.birthDate = 'Revisa el año de nacimiento';
    }
    for (const [field, message] of Object.entries(errors)) context.addIssue({ code: 'custom', path: [field], message });
  });

/** Only what was changed, so that a save at the same moment as another desk's takes nothing back. Null clears a field. */
export const personalChangesOf = (stored: PersonalForm, values: PersonalForm): Record<string, string | null> =>
  Object.fromEntries(
    FIELDS.filter((field) => values[field].trim() !== stored[field].trim()).map((field) => [
      field,
      values[field].trim() || null,
    ]),
  );
