import { useCallback, useEffect, useRef, useState } from 'react';
import { z } from 'zod';
import { personFullName } from '@/common/people/person-name';
import type { SessionUser } from '@/common/session/auth-state';
import { usersService } from '@/common/session/session';
import { phoneDigits } from '@/common/text/phone';
import { toast } from '@/common/ui/feedback/toast';
import { takenEmailText } from '@/features/people/identity/public/identity-rules';
import { type UserExistsCheck, useEmailExistsCheck } from '@/features/people/identity/public/use-user-identity-section';
import { generateTempPassword } from '@/features/people/users/public/temp-password';
/** Makes a client of somebody at the counter, unless the gym knows him already. */
import { errorMessageOr } from '@main/bridge/envelope';
import { findKnownMember } from './known-member';
import { findSimilarUsers, type SimilarUser } from './similar-users';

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
  /** Null while he is only a client. */
  memberId: string | null;
}

const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null);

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

/** `onDone` receives whoever it is in the end, once for each opening. */
export function useQuickRegistration(isOpen: boolean, onDone: (user: QuickUser) => void) {
  const checkEmail = useEmailExistsCheck();
  const [isBusy, setIsBusy] = useState(false);
  const [doubt, setDoubt] = useState(NO_DOUBT);
  // The state shows only after the next drawing, and two presses can come before it.
  const isRunning = useRef(false);
  // A form that is closing still takes the next Enter.
  const done = useRef(false);
  const isDone = useCallback(() => done.current, []);
  const isSureOf = useRef('');
  useEffect(() => {
    if (!isOpen) return;
    done.current = false;
    isSureOf.current = '';
  }, [isOpen]);

  /** One at a time; whatever is thrown is told. */
  async function run(work: () => Promise<void>) {
    if (isRunning.current || done.current) return;
    isRunning.current = true;
    setIsBusy(true);
    try {
      await work();
    } catch (error) {
      console.error('Error creating user:', error);
      toast.error(errorMessageOr(error, 'Error al crear usuario'));
    } finally {
      isRunning.current = false;
      setIsBusy(false);
    }
  }

  const closeDoubt = () => setDoubt((before) => ({ ...before, open: null }));

  const finish = (user: QuickUser, whatHappened: string) => {
    if (done.current) return;
    done.current = true;
    closeDoubt();
    toast.success(`${personFullName(user)} ${whatHappened}`);
    onDone(user);
  };

  async function create({ birthDate, gender, ...person }: QuickRegistration) {
    const answer = await usersService.create({
      ...person,
      birthDate: birthDate || null,
      gender: gender || null,
      // The account needs one, and nobody is told it.
      password: generateTempPassword(32),
      address: null,
      profilePictureUrl: null,
    });
    if (!answer.success) throw new Error(answer.error.message || 'Error al crear usuario');
    if (!answer.data) throw new Error('Error al crear usuario');
    finish(toQuickUser(answer.data), 'quedó registrado como cliente');
  }

  /** Whom "Crear de todos modos" was meant for. */
  const identityOf = ({ name, lastName, phone }: QuickRegistration) => JSON.stringify([name, lastName, phone]);

  return {
    isBusy,
    isDone,
    doubt,
    closeDoubt,
    register: (person: QuickRegistration) =>
      run(async () => {
        const found = await checkEmail(person.email);
        if (!found.success) {
          toast.error('No se pudo verificar el correo. Revisa tu conexión e intenta de nuevo.');
          return;
        }
        if (found.data.exists) {
          if (found.data.user) setDoubt({ open: 'existing', existing: found.data, similar: [] });
          else toast.error(takenEmailText(found.data));
          return;
        }
        const similar =
          isSureOf.current === identityOf(person) ? [] : await findSimilarUsers(person.phone, personFullName(person));
        if (similar.length > 0) setDoubt({ open: 'similar', existing: null, similar });
        else await create(person);
      }),
    createAnyway(person: QuickRegistration) {
      isSureOf.current = identityOf(person);
      closeDoubt();
      return run(() => create(person));
    },
    useExisting: () =>
      run(async () => {
        const user = doubt.existing?.user;
        if (!user) return;
        const member = await findKnownMember({ userId: user.id });
        finish(toQuickUser(user, member?.memberId), 'seleccionado');
      }),
    useSimilar: ({ userId, name, lastName, email, phone, memberId }: SimilarUser) =>
      finish({ id: userId, name, lastName, email, phone, profilePictureUrl: null, memberId }, 'seleccionado'),
  };
}
