/** Gives a provider access to their portal, or a new temporary password for it. */
import { type FormEvent, useState } from 'react';
import { personFullName } from '@/common/people/person-name';
import { isLongEnough, MIN_PASSWORD_LENGTH } from '@/common/rules/people/password-length';
import { mensajeDeError } from '@/common/server/server-error';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { isPortalEmail, usePortalAccountByEmail, usePortalUserEmail, useStaffForPortal } from '../portal-accounts';
import { PORTAL_TEXTS, type PortalKind } from '../portal-texts';
import { PortalCredentialsCard } from './credentials-card';
import { ExistingPortalAccountNotice } from './portal-account';
import { generateTemporaryPassword, passwordOrGenerated } from './portal-passwords';
import { TemporaryPasswordField } from './temporary-password-field';

/**
 * The `id` is the provider's. The rest is one of two shapes: `userId` alone for somebody of the
 * gym, who keeps the password they have, or `email` with a `password` for somebody from outside.
 * The union keeps a password from being required together with a `userId`.
 */
export type PortalAccessRequest = { id: string } & ({ userId: string } | { email: string; password: string });

/** Their repetition after a lost answer must give the first one's result. */
export interface PortalAccessActions {
  /** `accesoExistente`: the address already had an account, which keeps its password. */
  dar: (request: PortalAccessRequest) => Promise<{ accesoExistente: boolean }>;
  /**
   * `newPassword` goes out already trimmed, and the same string is shown on the credentials card,
   * so the two must not drift apart.
   */
  restablecer: (request: { id: string; newPassword: string }) => Promise<unknown>;
  /**
   * True while either of the two requests is under way. The dialog then cannot be left, its fields
   * are disabled and a second submit is ignored.
   */
  pendiente: boolean;
}

/**
 * The caller owns `open` and the actions; everything typed lives in the dialog's own state and
 * goes away when it is unmounted.
 */
interface PortalAccessDialogProps {
  /**
   * `email` only prefills the field, `phone` is only passed on to the credentials card, and
   * `userId` is only read in a reset, to find the address of the account.
   */
  provider: { id: string; name: string; email: string | null; phone: string | null; userId: string | null };
  /**
   * "dar" offers the choice between an outsider and staff; "restablecer" shows the password field
   * alone.
   */
  modo: 'dar' | 'restablecer';
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Must reject when the server refuses or the answer is lost: `submit` turns the rejection into
   * the alert, and a promise that resolves counts as done.
   */
  acciones: PortalAccessActions;
  tipo?: PortalKind;
}

/**
 * Shared by both ways that send a password, a reset and a new outside account, so that the limit
 * reads the same in each.
 */
const TOO_SHORT = `La contraseña debe tener al menos ${MIN_PASSWORD_LENGTH} caracteres.`;

/** Mount it anew for each opening: each starts with another password. */
export function PortalAccessDialog(props: PortalAccessDialogProps) {
  const { provider, modo, open, onOpenChange, acciones, tipo = 'mantenimiento' } = props;
  const texts = PORTAL_TEXTS[tipo];
  const isReset = modo === 'restablecer';
  const network = useOnlineOnlyAction();
  const [who, setWho] = useState<'nuevo' | 'personal'>('nuevo');
  const [email, setEmail] = useState(provider.email ?? '');
  // The function itself is passed, not its result, so React calls it for the first render and not
  // on each keystroke. It gets no argument there, which leaves the default length of 10.
  const [password, setPassword] = useState(generateTemporaryPassword);
  const [userId, setUserId] = useState('');
  // The message of the last failed attempt. The fields stay as they were beside it, so the same
  // data can be sent again.
  const [failure, setFailure] = useState<string | null>(null);
  // Once set, the card takes the place of the fields and "Listo" that of the submit button. It is
  // filled only after the server has answered, so nobody is handed a password that was not
  // accepted.
  const [credentials, setCredentials] = useState<{ correo: string | null; contrasena: string } | null>(null);
  // The radio choice counts only when giving access. In a reset `who` keeps its initial "nuevo",
  // so testing `who` alone would show the email field there.
  const isNew = !isReset && who === 'nuevo';
  // Asked for as soon as the dialog is open to give access, even before "personal" is picked.
  const staff = useStaffForPortal(open && !isReset);
  // The provider row may hold another address than the account, so a reset takes the user name for
  // the card from the account. It can be null.
  const portalUser = usePortalUserEmail(isReset ? provider.userId : null);
  const account = usePortalAccountByEmail(tipo, email, { enabled: isNew });
  // Undefined until the staff list has arrived and one of its people is picked, which is what
  // keeps the button blocked for "personal".
  const chosen = staff.data?.find(({ id }) => id === userId);
  const hasAccount = account.estado === 'existente';

  // Gives the first reason why the form cannot be sent, or null. The order matters: the email is
  // checked before the password, and the length is not asked of an address that already has an
  // account, because its password field is hidden and the user could not correct it.
  function blockedBy(): string | null {
    if (isReset) return isLongEnough(password) ? null : TOO_SHORT;
    if (who === 'personal') return chosen ? null : 'Elige a la persona del gimnasio.';
    if (!isPortalEmail(email)) return 'Escribe el correo con el que entrará.';
    return hasAccount || isLongEnough(password) ? null : TOO_SHORT;
  }
  // The reason from the network comes first, since no correction in the form would help then. The
  // text serves both as the footer's hint and as the switch that disables the button.
  const blocked = (network.blocked && network.reason) || blockedBy();

  // Sends whichever of the three requests the form stands for. It catches nothing: a rejection
  // skips the card, the toast and the closing, and ends in `submit`.
  async function send() {
    const { id, name } = provider;
    if (isReset) {
      const contrasena = password.trim();
      await acciones.restablecer({ id, newPassword: contrasena });
      setCredentials({ correo: portalUser, contrasena });
    } else if (who === 'personal') {
      // No password travels here and there is none to show, so this way ends with a toast and
      // closes the dialog.
      await acciones.dar({ id, userId });
      toast.success(`${chosen ? personFullName(chosen) : 'La persona'} ya entra al portal con su misma contraseña`);
      onOpenChange(false);
    } else {
      // With an existing account a password that is too short passes `blockedBy`, yet the request
      // type needs one, so a generated one replaces it.
      const contrasena = passwordOrGenerated(password);
      // Kept in the state so that a retry after a lost answer sends the same password again.
      // Without it, a short one would be replaced by a different one on each attempt, and the card
      // could show a password other than the one first stored.
      setPassword(contrasena);
      // The server's answer decides what follows, not `hasAccount`, which was only looked up while
      // typing and may be out of date.
      const { accesoExistente } = await acciones.dar({ id, email: email.trim(), password: contrasena });
      // The account is new, so the dialog stays open with the card: this is the moment to hand
      // over the password. The address is sent as typed without its outer spaces, and shown in
      // lower case.
      if (!accesoExistente) return setCredentials({ correo: email.trim().toLowerCase(), contrasena });
      toast.success(`${name} ya tenía cuenta en el portal: entra con su misma contraseña`);
      onOpenChange(false);
    }
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    // The disabled button is not relied on alone. `credentials` is part of the check because the
    // form element is still there around the card, and another submit would repeat the request.
    if (blocked || acciones.pendiente || credentials) return;
    setFailure(null);
    try {
      // The `await` is needed: without it a rejection of `send` would escape this `try` and no
      // alert would appear.
      await send();
    } catch (error) {
      // Words for an error that leaves the outcome unknown: the change may have been made although
      // no answer came. They match `mayHaveHappened` in the portal's actions.
      const what = isReset ? 'la contraseña sí se haya cambiado' : 'el acceso sí se haya dado';
      setFailure(mensajeDeError(error, what, 'No se pudo dar el acceso'));
    }
  }

  // `edits` holds what would be lost by closing and becomes empty once the card is shown, when
  // there is nothing left to lose. The password field waits for the state "nueva" and the notice
  // for "existente", so in any other state of the lookup neither appears. The fieldset disables
  // all its controls at once while a request is pending.
  return (
    <GuardedDialog
      open={open}
      mustStay={acciones.pendiente}
      edits={credentials ? {} : { who, email, password, userId }}
      onOpenChange={onOpenChange}
    >
      <DialogContent className={FORM_DIALOG_CLASS}>
        <form noValidate onSubmit={(event) => void submit(event)} className="flex min-h-0 flex-col">
          <FormDialogHeader
            title={isReset ? 'Nueva contraseña del portal' : 'Dar acceso al portal'}
            description={
              isReset
                ? `${provider.name} tendrá que cambiarla al entrar. Sus sesiones abiertas se cierran.`
                : `${provider.name} ${texts.queVera}`
            }
          />
          <FormDialogBody>
            {credentials ? (
              <PortalCredentialsCard nombre={provider.name} telefono={provider.phone} tipo={tipo} {...credentials} />
            ) : (
              <fieldset disabled={acciones.pendiente} className="contents">
                {!isReset && (
                  <RadioGroup
                    aria-label="Quién entra al portal"
                    value={who}
                    onValueChange={(next) => setWho(next as typeof who)}
                    className="col-span-2 mb-3 grid grid-cols-2"
                  >
                    <RadioItem
                      card
                      value="nuevo"
                      description={
                        hasAccount ? 'Con su correo y su misma contraseña' : 'Con su correo y una contraseña temporal'
                      }
                    >
                      {texts.externo}
                    </RadioItem>
                    <RadioItem card value="personal" description="Entra con su misma contraseña">
                      Es alguien del gimnasio
                    </RadioItem>
                  </RadioGroup>
                )}
                {isNew && (
                  <Field label="Correo (su usuario)" mark="required" className="col-span-2">
                    <Input
                      type="email"
                      autoComplete="off"
                      placeholder={texts.correo}
                      value={email}
                      onChange={({ target }) => setEmail(target.value)}
                    />
                  </Field>
                )}
                {isNew && hasAccount && <ExistingPortalAccountNotice tipo={tipo} nombre={account.nombre} />}
                {(isReset || (isNew && account.estado === 'nueva')) && (
                  <TemporaryPasswordField value={password} onChange={setPassword} />
                )}
                {!isReset && who === 'personal' && (
                  <Field label="Persona" mark="required" className="col-span-2">
                    <SelectField
                      value={userId}
                      onValueChange={setUserId}
                      disabled={!staff.data?.length}
                      placeholder={staff.data?.length === 0 ? 'No hay personal con correo' : 'Elige a la persona'}
                      error={staff.error?.message}
                    >
                      {staff.data?.map((person) => (
                        <SelectItem key={person.id} value={person.id}>
                          {`${personFullName(person)} · ${person.email}`}
                        </SelectItem>
                      ))}
                    </SelectField>
                  </Field>
                )}
              </fieldset>
            )}
          </FormDialogBody>
          {failure && (
            <Alert kind="danger" className="mx-6 mb-3">
              {failure}
            </Alert>
          )}
          {credentials ? (
            <DialogFooter>
              <Button autoFocus onClick={() => onOpenChange(false)}>
                Listo
              </Button>
            </DialogFooter>
          ) : (
            <DialogFooter hint={blocked}>
              <DialogCancel disabled={acciones.pendiente} />
              <Button type="submit" isLoading={acciones.pendiente} disabled={Boolean(blocked)}>
                {isReset ? 'Cambiar contraseña' : 'Dar acceso'}
              </Button>
            </DialogFooter>
          )}
        </form>
      </DialogContent>
    </GuardedDialog>
  );
}
