/**
 * The state of the identity section and its rules. Whoever already has an account at the gym keeps it: the server is
 * asked about the e-mail and the phone, and the new record can be linked to the account that has them.
 */
import { createStore } from 'zustand';
import type { DayString } from '@/common/days/calendar-days';
import type { KnownPerson } from '@/common/session/users-service';
import { EMAIL_SHAPE } from '@/common/text/email';
import type { ResultEnvelope } from '@main/bridge/envelope';
import {
  type IdentityErrors,
  type IdentityField,
  type IdentityValues,
  takenEmailText,
  validateIdentity,
} from './public/identity-rules';

/** What the server knows of an e-mail or a phone. */
export interface UserExistsCheck extends KnownPerson {
  employeePosition?: string;
  /** Which roles the account holds, in the server's words. */
  rolDeLaCuenta?: string;
}

/** `link`: somebody has it, and the dialog asks what to do; `blocked`: it can't be used. */
type EmailHit = { kind: 'free' | 'link' } | { kind: 'blocked'; message?: string };

/** `conflict`: the phone isn't the linked person's. */
export type IdentityCheckOutcome = EmailHit | { kind: 'conflict' | 'error' };

export interface IdentityResolution {
  ok: boolean;
  /** The account to link; null makes a new one. */
  userId: string | null;
  message?: string;
  /** What was typed can't stay; otherwise it is enough to try again or to answer the dialog. */
  mustChange?: boolean;
}

export interface IdentitySectionOptions {
  /** An existing record only shows the identity, which is edited on the person's own page. */
  mode: 'create' | 'edit';
  collectFields: readonly IdentityField[];
  requiredFields: readonly IdentityField[];
  /** What an e-mail that somebody has means here. */
  classifyEmailHit?: (found: UserExistsCheck) => EmailHit;
}

type Identifier = 'email' | 'phone';

const NO_VALUES: IdentityValues = {
  firstName: '',
  lastName: '',
  email: '',
  phone: '',
  birthDate: '',
  gender: '',
  address: '',
  colonyId: '',
  colonyName: '',
};

const UNLINKED = { selectedUserId: '', existingUserData: null as UserExistsCheck | null };
const UNCHECKED = { email: null as string | null, phone: null as string | null };

const START = {
  ...UNLINKED,
  values: NO_VALUES,
  fieldErrors: {} as IdentityErrors,
  conflictError: '',
  blockedError: '',
  /** The e-mail and the phone that the server has answered about; another text is unchecked. */
  checked: UNCHECKED,
  dialog: { open: false, identifier: '', identifierType: 'email' as Identifier },
};

type IdentityState = typeof START;

export const IDENTITY_CONFLICT_TEXT =
  'El correo y teléfono ingresados pertenecen a usuarios diferentes. Por favor, verifica los datos.';

const defaultClassifyEmailHit = (found: UserExistsCheck): EmailHit =>
  found.user ? { kind: 'link' } : { kind: 'blocked', message: takenEmailText(found) };

/** Of the account, everything that it has. */
function valuesOfAccount(user: KnownPerson['user'] & object): Partial<IdentityValues> {
  const known = {
    firstName: user.name,
    lastName: user.lastName,
    email: user.email,
    phone: user.phone,
    birthDate: typeof user.birthDate === 'string' ? user.birthDate.slice(0, 10) : null,
    gender: user.gender,
    address: user.address,
  };
  return Object.fromEntries(Object.entries(known).filter(([, value]) => typeof value === 'string' && value));
}

/** What the section stands in. */
interface IdentityContext {
  options: IdentitySectionOptions;
  /** The gym's today. */
  hoy: DayString;
}

type AskServer = (text: string) => Promise<ResultEnvelope<UserExistsCheck, unknown>>;

export function createIdentityStore(ask: Record<Identifier, AskServer>, initial: IdentityContext) {
  const store = createStore<IdentityState>(() => START);
  let context = initial;
  let wasSeeded = false;

  const read = store.getState;
  const set = (change: Partial<IdentityState>) => store.setState(change);
  const setValues = (values: Partial<IdentityValues>) => set({ values: { ...read().values, ...values } });
  const collects = (field: IdentityField) => context.options.collectFields.includes(field);
  const isCreating = () => context.options.mode === 'create';

  /** One question at a time: what came second is asked again when the form is sent. */
  const offerLink = (identifierType: Identifier, identifier: string, found: UserExistsCheck) => {
    if (!read().dialog.open) set({ existingUserData: found, dialog: { open: true, identifier, identifierType } });
  };

  /** Null while the answer is of no use: it failed, or the field holds another text by now. */
  async function askAbout(identifier: Identifier, text: string): Promise<UserExistsCheck | null> {
    const answer = await ask[identifier](text);
    if (!answer.success || read().values[identifier] !== text) return null;
    set({ checked: { ...read().checked, [identifier]: text } });
    return answer.data;
  }

  async function checkEmail(): Promise<IdentityCheckOutcome> {
    const text = read().values.email;
    if (!EMAIL_SHAPE.test(text.trim())) return { kind: 'free' };
    const found = await askAbout('email', text);
    if (!found) return { kind: 'error' };
    // By the phone, an account was linked meanwhile: it stays that one.
    if (!found.exists || read().selectedUserId) return { kind: 'free' };
    const outcome = (context.options.classifyEmailHit ?? defaultClassifyEmailHit)(found);
    if (outcome.kind === 'link') offerLink('email', text, found);
    if (outcome.kind === 'blocked') set({ blockedError: outcome.message || 'Este correo no está disponible.' });
    return outcome;
  }

  async function checkPhone(): Promise<IdentityCheckOutcome> {
    const text = read().values.phone;
    if (!collects('phone') || text.replace(/\D/g, '').length < 10) return { kind: 'free' };
    const found = await askAbout('phone', text);
    if (!found) return { kind: 'error' };
    const { selectedUserId } = read();
    if (!found.exists || !found.user || found.user.id === selectedUserId) return { kind: 'free' };
    if (selectedUserId) {
      set({ conflictError: IDENTITY_CONFLICT_TEXT });
      return { kind: 'conflict' };
    }
    offerLink('phone', text, found);
    return { kind: 'link' };
  }

  /** Typing is never held up: what can't be asked now is asked when the form is sent. */
  const checkOnLeaving = (identifier: Identifier, check: () => Promise<unknown>) => () => {
    const text = read().values[identifier];
    if (!isCreating() || !collects(identifier) || !text || read().selectedUserId) return;
    if (read().checked[identifier] === text) return;
    check().catch((error: unknown) => console.error(`Error checking ${identifier}:`, error));
  };
  const onLeavingEmail = checkOnLeaving('email', checkEmail);
  const onLeavingPhone = checkOnLeaving('phone', checkPhone);

  const refuse = (message: string, mustChange = false): IdentityResolution => ({
    ok: false,
    userId: null,
    message,
    mustChange,
  });
  const failed = (): IdentityCheckOutcome => ({ kind: 'error' });

  return {
    store,
    follow(next: IdentityContext) {
      context = next;
    },
    setField(field: keyof IdentityValues, value: string) {
      const { [field as IdentityField]: _, ...fieldErrors } = read().fieldErrors;
      set({ fieldErrors });
      setValues({ [field]: value });
      if (field === 'email' || field === 'phone') set({ conflictError: '' });
      const { dialog } = read();
      // The question about a phone still offers the account that has it.
      const isOffered = dialog.open && dialog.identifierType === 'phone';
      if (field === 'email') set({ ...(!isOffered && UNLINKED), blockedError: '' });
      // The question stands beside the field, and was about the former text.
      if (field === dialog.identifierType) set({ dialog: { ...dialog, open: false } });
    },
    /** The first call only, until the form is reset. */
    seed(values: Partial<IdentityValues>) {
      if (wasSeeded) return;
      wasSeeded = true;
      setValues(values);
    },
    prefillEmail(text: string) {
      if (!isCreating() || !text.trim()) return;
      setValues({ email: text.trim() });
      onLeavingEmail();
    },
    onLeavingEmail,
    onLeavingPhone,
    dialogActions: {
      onOpenChange: (open: boolean) => set({ dialog: { ...read().dialog, open } }),
      onUseExisting() {
        const { existingUserData, dialog } = read();
        const user = existingUserData?.user;
        if (!user) return;
        setValues(valuesOfAccount(user));
        set({ selectedUserId: user.id, blockedError: '', fieldErrors: {}, dialog: { ...dialog, open: false } });
      },
      onUseDifferent() {
        const { dialog } = read();
        setValues({ [dialog.identifierType]: '' });
        set({ ...UNLINKED, dialog: { ...dialog, open: false } });
      },
    },
    unlink() {
      const { colonyId, colonyName } = read().values;
      set({
        ...UNLINKED,
        checked: UNCHECKED,
        blockedError: '',
        conflictError: '',
        values: { ...NO_VALUES, colonyId, colonyName },
      });
    },
    reset() {
      wasSeeded = false;
      set(START);
    },
    validate(): boolean {
      const { errors, isValid } = identityErrorsOf(read(), context);
      set({ fieldErrors: errors });
      return isValid;
    },
    async ensureResolvedOnSubmit(): Promise<IdentityResolution> {
      const { conflictError, blockedError, selectedUserId } = read();
      if (conflictError || blockedError) return refuse(conflictError || blockedError, true);
      if (selectedUserId || !isCreating()) return { ok: true, userId: selectedUserId || null };

      const byEmail = await checkEmail().catch(failed);
      if (byEmail.kind === 'error')
        return refuse('No se pudo verificar el correo. Revisa tu conexión e intenta de nuevo.');
      if (byEmail.kind === 'link')
        return refuse('Este correo ya pertenece a un usuario. Vincula la cuenta existente o usa otro correo.');
      if (byEmail.kind === 'blocked') return refuse(read().blockedError, true);

      const byPhone = await checkPhone().catch(failed);
      if (byPhone.kind === 'error')
        return refuse('No se pudo verificar el teléfono. Revisa tu conexión e intenta de nuevo.');
      if (byPhone.kind === 'conflict') return refuse(IDENTITY_CONFLICT_TEXT, true);
      if (byPhone.kind === 'link')
        return refuse('Este teléfono ya pertenece a un usuario. Vincula la cuenta existente o usa otro teléfono.');
      return { ok: true, userId: null };
    },
    toUserPayload() {
      const { firstName, lastName, email, phone, address, birthDate, gender, colonyId } = read().values;
      return {
        firstName: firstName.trim(),
        lastName: lastName.trim(),
        email: email.trim().toLowerCase(),
        phone: phone.trim(),
        address: address.trim(),
        birthDate,
        gender,
        colonyId,
      };
    },
  };
}

/** What a linked account lacks is asked on the person's own page: here nobody could fill it in. */
export function identityErrorsOf(
  { values, selectedUserId }: Pick<IdentityState, 'values' | 'selectedUserId'>,
  { options, hoy }: IdentityContext,
) {
  if (selectedUserId) return { isValid: true, errors: {} };
  return validateIdentity(values, { collect: options.collectFields, required: options.requiredFields, hoy });
}
