/** Creates a client at the counter, unless the gym knows the person already. */
import { useEffect, useRef, useState } from 'react';
import { z } from 'zod';
import { ActionError, messageForUser } from '@/common/async/action-error';
import { personFullName } from '@/common/people/person-name';
import { useServerAction } from '@/common/server/use-server-action';
import type { SessionUser } from '@/common/session/auth-state';
import { usersService } from '@/common/session/session';
import { phoneDigits } from '@/common/text/phone';
import { toast } from '@/common/ui/feedback/toast';
import { takenEmailText } from '@/features/people/identity/public/identity-rules';
import { type UserExistsCheck, useEmailExistsCheck } from '@/features/people/identity/public/use-user-identity-section';
import { generateTempPassword } from '@/features/people/users/public/temp-password';
import { findKnownMember } from './known-member';
import { findSimilarUsers, type SimilarUser } from './similar-users';

/**
 * The e-mail is trimmed and lowercased before its format is checked. `refine` tests the phone
 * without changing it, so the value goes on as it was typed.
 */
export const QUICK_REGISTRATION_SCHEMA = z.object({
  name: z.string().trim().min(2, 'El nombre debe tener al menos 2 caracteres'),
  lastName: z.string().trim().min(2, 'El apellido debe tener al menos 2 caracteres'),
  email: z.string().trim().toLowerCase().pipe(z.email('Ingresa un correo electrónico válido')),
  phone: z.string().refine((phone) => phoneDigits(phone).length === 10, 'El teléfono debe tener al menos 10 dígitos'),
  birthDate: z.string(),
  gender: z.enum(['MALE', 'FEMALE', 'OTHER', '']),
});

export type QuickRegistration = z.infer<typeof QUICK_REGISTRATION_SCHEMA>;

/** A client made here, or somebody whom the gym knew already. */
export interface QuickUser {
  id: string;
  name: string;
  lastName: string | null;
  email: string | null;
  phone: string | null;
  profilePictureUrl: string | null;
  /** Null for a client who is no member. */
  memberId: string | null;
}

/**
 * Takes fields of unknown type: a value that is no string and '' both become null.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null);

/**
 * A `memberId` of undefined falls back to null too, which `chooseExisting` needs when no member is
 * found.
 */
const toQuickUser = (user: SessionUser, memberId: string | null = null): QuickUser => ({
  id: user.id,
  name: user.name,
  lastName: user.lastName,
  email: user.email,
  phone: textOf(user.phone),
  profilePictureUrl: textOf(user.profilePictureUrl),
  memberId,
});

/** Asked before anybody new is made. `open` goes first, so that a dialog keeps its content while it closes. */
interface Doubt {
  open: 'existing' | 'similar' | null;
  existing: UserExistsCheck | null;
  similar: SimilarUser[];
}

const NO_DOUBT: Doubt = { open: null, existing: null, similar: [] };

/**
 * The form's '' for a birth date or gender that was not given is sent as null.
 */
const createUser = ({ birthDate, gender, ...person }: QuickRegistration) =>
  usersService.create({
    ...person,
    birthDate: birthDate || null,
    gender: gender || null,
    // The account needs one, and nobody is told it.
    password: generateTempPassword(32),
    address: null,
    profilePictureUrl: null,
  });

const NOT_CREATED = 'Error al crear usuario';

/** Whom "Crear de todos modos" was meant for. */
const identityOf = ({ name, lastName, phone }: QuickRegistration) => JSON.stringify([name, lastName, phone]);

/** The steps are submit handlers: they resolve to true once `onDone` has received the person. */
export function useQuickRegistration(isOpen: boolean, onDone: (user: QuickUser) => void) {
  const checkEmail = useEmailExistsCheck();
  const creation = useServerAction({
    send: createUser,
    failure: NOT_CREATED,
    mayHaveHappened: 'el usuario sí se haya registrado',
  });
  const [doubt, setDoubt] = useState(NO_DOUBT);
  // A ref, because `register` reads it on submit and nothing drawn depends on it. It is emptied
  // when the form opens, so a confirmation doesn't last into the next opening.
  const confirmedAsNew = useRef('');
  useEffect(() => {
    if (isOpen) confirmedAsNew.current = '';
  }, [isOpen]);

  const closeDoubt = () => setDoubt((before) => ({ ...before, open: null }));

  function finish(user: QuickUser, whatHappened: string) {
    closeDoubt();
    toast.success(`${personFullName(user)} ${whatHappened}`);
    onDone(user);
    return true;
  }

  async function create(person: QuickRegistration) {
    const user = await creation.mutateAsync(person);
    // An empty answer counts as a failure; `toastFailure` then shows it and the handler resolves
    // to false.
    if (!user) throw new ActionError(NOT_CREATED);
    return finish(toQuickUser(user), 'quedó registrado como cliente');
  }

  // Checks the e-mail, then looks for similar people, then creates. Either check may open a dialog
  // and return false instead; from there `chooseExisting`, `chooseSimilar` or `createAnyway` goes
  // on.
  async function register(person: QuickRegistration) {
    const found = await checkEmail(person.email);
    // A check that failed says nothing about the e-mail, so it stops the registration instead of
    // passing for a free one.
    if (!found.success) throw new ActionError('No se pudo verificar el correo. Revisa tu conexión e intenta de nuevo.');
    if (found.data.exists) {
      // Without a user there is nobody to offer in the dialog, so the taken e-mail is told as an
      // error.
      if (!found.data.user) throw new ActionError(takenEmailText(found.data));
      setDoubt({ open: 'existing', existing: found.data, similar: [] });
      return false;
    }
    // E-mail, birth date and gender aren't compared: if creation failed after the confirmation,
    // correcting the e-mail doesn't bring the question back, while a changed phone makes the
    // search run again.
    const isNew = confirmedAsNew.current === identityOf(person);
    // `findSimilarUsers` gives an empty list when its read fails, so creation goes on in that
    // case.
    const similar = isNew ? [] : await findSimilarUsers(person.phone, personFullName(person));
    if (similar.length === 0) return create(person);
    setDoubt({ open: 'similar', existing: null, similar });
    return false;
  }

  async function chooseExisting() {
    const user = doubt.existing?.user;
    if (!user) return false;
    const member = await findKnownMember({ userId: user.id });
    return finish(toQuickUser(user, member?.memberId), 'seleccionado');
  }

  // Turns a rejection into false, so that the submit handlers resolve in either case.
  function toastFailure(error: unknown) {
    if (!(error instanceof ActionError)) console.error('Error creating user:', error);
    toast.error(messageForUser(error, NOT_CREATED));
    return false;
  }

  return {
    doubt,
    closeDoubt,
    register: (person: QuickRegistration) => register(person).catch(toastFailure),
    createAnyway(person: QuickRegistration) {
      // Set before `create`, so that it outlives a failed attempt and a second press of `register`
      // with the same person skips the search.
      confirmedAsNew.current = identityOf(person);
      closeDoubt();
      return create(person).catch(toastFailure);
    },
    chooseExisting: () => chooseExisting().catch(toastFailure),
    // The row found by the search already holds `memberId`, so no lookup is needed, and the
    // handler answers at once with true, not with a promise.
    chooseSimilar: ({ userId, name, lastName, email, phone, memberId }: SimilarUser) =>
      finish({ id: userId, name, lastName, email, phone, profilePictureUrl: null, memberId }, 'seleccionado'),
  };
}
