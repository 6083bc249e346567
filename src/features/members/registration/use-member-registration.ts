/** The registration of one member: its four steps and its one write, after the server has said who is new. */
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { readTodayInGymZone } from '@/common/clock/read-gym-days';
import { QUERY_KEYS } from '@/common/query-keys';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useReport } from '@/common/replica/use-report';
import { toast } from '@/common/ui/feedback/toast';
import { useUserChanges } from '@/common/ui/forms/user-changes';
import { AVISO_FOTO_NO_GUARDADA } from '@/features/members/photo/public/member-photo-upload';
import { type CreateMemberInput, membersLocalWriter } from '@/features/members/records/public/members-local-writer';
import {
  type UserIdentityApi,
  useUserIdentitySection,
} from '@/features/people/identity/public/use-user-identity-section';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { AccreditationOutcome } from './agreement-draft';
import { findKnownMember, type KnownMember } from './known-member';
import {
  EMPTY_MEMBER_FORM,
  type MemberForm,
  type MemberFormErrors,
  REGISTRATION_STEP_VALIDATORS,
  type StepNumber,
} from './registration-steps';
import { useRegistrationAgreement } from './use-registration-agreement';
import { useRegistrationPhoto } from './use-registration-photo';

export interface RegisteredMember {
  memberId: string;
  userId: string;
  memberName: string;
  phone: string;
  /** Null when no company was named. */
  accreditation: AccreditationOutcome | null;
}

const IDENTITY = {
  mode: 'create',
  collectFields: ['firstName', 'lastName', 'email', 'phone', 'birthDate', 'gender', 'address', 'colonyId'],
  requiredFields: ['firstName', 'lastName', 'phone', 'birthDate', 'gender', 'colonyId'],
} as const;

/**
 * Later entries win: `form` over `person`, `rest` over both, and the lines below over whatever was
 * spread before them. Blank optional text becomes null, so an experience of two blanks is trimmed
 * to '' and passed on as null.
 */
function toNewMemberFields(
  form: MemberForm,
  person: ReturnType<UserIdentityApi['toUserPayload']>,
  rest: { userId: string | null; profilePictureUrl: string | null; joinDate: string },
): CreateMemberInput {
  return {
    ...person,
    ...form,
    ...rest,
    email: person.email || null,
    address: person.address || null,
    colonyId: person.colonyId || null,
    previousGymExperience: form.previousGymExperience.trim() || null,
    status: 'ACTIVE',
    notifications: true,
  };
}

export type MemberRegistration = ReturnType<typeof useMemberRegistration>;

/**
 * A press on submit runs `validateStep` for steps 1 to 3, then `saving` runs `write`. `write`
 * resolves to a text to show, or to null, which means either that the member was registered or
 * that another part of the screen already tells the reason.
 */
export function useMemberRegistration() {
  const identity = useUserIdentitySection(IDENTITY);
  const photo = useRegistrationPhoto();
  const agreement = useRegistrationAgreement();
  const createMember = useLocalWrite({ write: membersLocalWriter.create });
  const [step, setStep] = useState<StepNumber>(1);
  const [form, setForm] = useState(EMPTY_MEMBER_FORM);
  const [errors, setErrors] = useState<MemberFormErrors>({});
  const [submitError, setSubmitError] = useState('');
  /** Found when the form was sent, under the phone that it had then. */
  const [foundMember, setFoundMember] = useState<(KnownMember & { phone: string }) | null>(null);
  const [registered, setRegistered] = useState<RegisteredMember | null>(null);

  const edits = useUserChanges(() => ({ ...form, ...identity.values, ...agreement.draft, photo: photo.photo }));

  const userId = identity.selectedUserId;
  // Tells while the form is still being filled in whether the linked person is a member. It
  // searches by user id alone; `write` searches again with the phone.
  const linkedMember = useReport(
    [...QUERY_KEYS.MEMBERS.BY_USER_ID(userId), 'registration'],
    () => findKnownMember({ userId }),
    { tables: [members, users], enabled: identity.isLinked },
  );
  // A member found on submit counts while the phone field still holds the phone of that search.
  // Found under a phone ending in 67, the match lapses when that becomes 68 and returns when 67 is
  // typed again, with no state to clear.
  const knownMember =
    (identity.isLinked && linkedMember.data) || (foundMember?.phone === identity.values.phone ? foundMember : null);

  const isNewPerson = identity.isValid && !identity.blockedError && !identity.conflictError && !knownMember;
  // Answers without showing errors, unlike `validateStep`. Step 1 also asks for a valid agreement
  // here, which `validateStep` leaves to `next`.
  const isStepValid = (number: StepNumber) =>
    number === 1 ? isNewPerson && agreement.isValid : REGISTRATION_STEP_VALIDATORS[number](form).isValid;

  /** Shows what is wrong with the step, but for the agreement: once step 1 is left, that never stops a registration. */
  function validateStep(number: StepNumber): boolean {
    // `identity.validate()` stands first because `&&` would skip it for a known person, and its
    // messages would not appear.
    if (number === 1) return identity.validate() && isNewPerson;
    const result = REGISTRATION_STEP_VALIDATORS[number](form);
    setErrors(result.errors);
    return result.isValid;
  }

  async function write(): Promise<string | null> {
    // Comes before the search and the write, since both use the user id that is settled here.
    const resolution = await identity.ensureResolvedOnSubmit();
    if (resolution.mustChange) {
      // The error is shown there, beside its field.
      setStep(1);
      return null;
    }
    if (!resolution.ok) return resolution.message ?? 'Error al registrar el socio';
    const person = identity.toUserPayload();
    // Last search before the write, now by phone as well. Null is returned afterwards because
    // `knownMember` carries the result, not `submitError`.
    const known = await findKnownMember({ userId: resolution.userId, phone: person.phone });
    if (known) {
      // The phone is taken from the field, not from the payload, because `knownMember` compares it
      // with the field's value.
      setFoundMember({ ...known, phone: identity.values.phone });
      return null;
    }
    const joinDate = await readTodayInGymZone();
    // Comes after the search, so a registration that stops at a known member doesn't wait for the
    // photo.
    const { clave, aviso } = await photo.settle();
    // A rejection here goes to `onError` of `saving`; `clear` isn't reached, so the entries stay
    // for another try.
    const created = await createMember.mutateAsync(
      toNewMemberFields(form, person, { userId: resolution.userId, profilePictureUrl: clave, joinDate }),
    );
    console.info('Member created successfully:', created);
    const warning = aviso ?? (created.fotoNoGuardada ? AVISO_FOTO_NO_GUARDADA : null);
    if (warning) toast.warning(warning);
    // `accredit` needs the new id and is awaited before `setRegistered` is called, so the result
    // appears with its accreditation already known. It resolves to a failure instead of rejecting;
    // a rejection would skip `clear` and report a saved member as failed.
    setRegistered({
      memberId: created.id,
      userId: created.userId,
      memberName: `${person.firstName} ${person.lastName}`.trim(),
      phone: person.phone,
      accreditation: await agreement.accredit(created.id),
    });
    clear();
    return null;
  }

  /** Entries that stayed would make the same member again with the next press. */
  function clear() {
    photo.drop();
    identity.reset();
    agreement.reset();
    setForm(EMPTY_MEMBER_FORM);
    setErrors({});
    setStep(1);
    edits.forget();
  }

  const saving = useAction<void, string | null>(write, {
    onSuccess: (problem) => setSubmitError(problem ?? ''),
    onError(error) {
      console.error('Failed to create member:', error);
      setSubmitError(messageForUser(error, 'Error inesperado al registrar el socio'));
    },
  });

  const { dialogProps } = identity;
  return {
    identity: {
      ...identity,
      dialogProps: {
        ...dialogProps,
        onUseExisting() {
          dialogProps.onUseExisting();
          setSubmitError('');
        },
        /** The emptied field is in the first step, and the dialog may have opened over a later one. */
        onUseDifferent() {
          dialogProps.onUseDifferent();
          setSubmitError('');
          setStep(1);
        },
      },
    },
    photo,
    agreement,
    edits,
    step,
    form,
    errors,
    submitError,
    knownMember,
    registered,
    isBusy: saving.isPending,
    isStepValid,
    setField<Name extends keyof MemberForm>(name: Name, value: MemberForm[Name]) {
      setForm((before) => ({ ...before, [name]: value }));
      setErrors(({ [name]: _, ...rest }) => rest);
    },
    goTo: setStep,
    /** False when the step has to be corrected first. */
    next(): boolean {
      // Called before `validateStep` and kept in a variable, so that one press shows the errors of
      // both; in a single `||` chain the second would be skipped.
      const isAgreementValid = step !== 1 || agreement.validate();
      if (!validateStep(step) || !isAgreementValid) return false;
      setSubmitError('');
      setStep(Math.min(step + 1, 4) as StepNumber);
      return true;
    },
    forgetRegistered: () => setRegistered(null),
    submit() {
      setSubmitError('');
      // A dialog over a later step may have emptied the e-mail or the phone.
      const wrong = ([1, 2, 3] as const).find((number) => !validateStep(number));
      // `find` stops at the first wrong step, so no later check replaces the errors of the step
      // that opens.
      if (wrong) setStep(wrong);
      else saving.mutate();
    },
  };
}
