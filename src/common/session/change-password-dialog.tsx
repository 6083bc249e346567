/** Changing one's own password: from the account menu, or forced after an administrator reset it. */
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { errorMessageOr } from '@main/bridge/envelope';
import { Button } from '../ui/controls/button';
import { Alert } from '../ui/feedback/alert';
import { toast } from '../ui/feedback/toast';
import { Field } from '../ui/fields/field';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../ui/overlays/dialog';
import { PasswordInput, PasswordOwner } from './password-input';
import { remoteAuthService, useAuthStore } from './session';

const TEMP_PASSWORD_MIN_LENGTH = 8;

const TEXTS = {
  forced: {
    description:
      'Tu contraseña fue reiniciada por un administrador. Debes establecer una nueva contraseña para continuar.',
    hint: 'Ingresa la contraseña temporal que te proporcionaron y elige una nueva contraseña segura.',
    network:
      'El cambio se hace en el servidor: necesitas conexión a internet. Si este equipo está sin red, cierra sesión para dejarlo libre.',
    current: 'Tu contraseña temporal',
  },
  chosen: {
    description: 'Elige una nueva contraseña. Necesitas la actual para confirmar el cambio.',
    hint: 'Ingresa tu contraseña actual y elige una nueva contraseña segura.',
    network: 'El cambio se hace en el servidor: necesitas conexión a internet.',
    current: 'Tu contraseña actual',
  },
};

const EMPTY = { current: '', next: '', repeated: '' };

function problemOf({ current, next, repeated }: typeof EMPTY): string | null {
  if (!current || !next || !repeated) return 'Todos los campos son requeridos';
  if (next.length < TEMP_PASSWORD_MIN_LENGTH)
    return `La nueva contraseña debe tener al menos ${TEMP_PASSWORD_MIN_LENGTH} caracteres`;
  if (next !== repeated) return 'Las contraseñas no coinciden';
  if (next === current) return 'La nueva contraseña no puede ser igual a la actual';
  return null;
}

interface ChangePasswordDialogProps {
  open: boolean;
  /** It can't be closed: the way out is a new password or signing out. */
  forced?: boolean;
  onOpenChange?: (open: boolean) => void;
}

export function ChangePasswordDialog({ open, forced = false, onOpenChange }: ChangePasswordDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(next) => !forced && onOpenChange?.(next)}>
      <DialogContent hideClose={forced} className="max-w-md">
        {/* Mounted with the dialog: every opening begins with empty fields. */}
        <ChangePasswordForm forced={forced} onClose={() => onOpenChange?.(false)} />
      </DialogContent>
    </Dialog>
  );
}

function ChangePasswordForm({ forced, onClose }: { forced: boolean; onClose: () => void }) {
  const [passwords, setPasswords] = useState(EMPTY);
  const [error, setError] = useState<string | null>(null);
  const [busyWith, setBusyWith] = useState<'change' | 'logout' | null>(null);
  const email = useAuthStore((state) => state.user?.email);
  const texts = forced ? TEXTS.forced : TEXTS.chosen;
  const currentPassword = useRef<HTMLInputElement>(null);

  // Fields lose the focus while they are disabled.
  useEffect(() => {
    if (!busyWith) currentPassword.current?.select();
  }, [busyWith]);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    const problem = problemOf(passwords);
    setError(problem);
    if (problem) return;
    setBusyWith('change');
    try {
      const answer = await remoteAuthService.changeOwnPassword(passwords.current, passwords.next);
      if (!answer.success) return setError(answer.error.message || 'Error al cambiar contraseña');
      toast.success('Contraseña cambiada exitosamente');
      const { user, setUser } = useAuthStore.getState();
      if (user) setUser({ ...user, ...answer.data });
      if (!forced) onClose();
    } catch (caught) {
      setError(errorMessageOr(caught, 'Error al cambiar contraseña'));
    } finally {
      setBusyWith(null);
    }
  };

  const leave = () => {
    if (!forced) return onClose();
    setBusyWith('logout');
    void useAuthStore.getState().logout();
  };

  const passwordField = (name: keyof typeof EMPTY, label: string, placeholder: string, autoComplete: string) => (
    <Field label={label}>
      <PasswordInput
        ref={name === 'current' ? currentPassword : undefined}
        value={passwords[name]}
        onChange={(event) => setPasswords({ ...passwords, [name]: event.target.value })}
        placeholder={placeholder}
        autoComplete={autoComplete}
        disabled={busyWith !== null}
      />
    </Field>
  );

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-4">
      <DialogHeader>
        <DialogTitle>Cambiar Contraseña</DialogTitle>
        <DialogDescription>{texts.description}</DialogDescription>
      </DialogHeader>
      {error ? <Alert kind="danger">{error}</Alert> : <Alert>{texts.hint}</Alert>}
      <PasswordOwner email={email} />
      <div className="flex flex-col gap-1.5">
        {passwordField('current', 'Contraseña Actual *', texts.current, 'current-password')}
        {passwordField('next', 'Nueva Contraseña *', `Mínimo ${TEMP_PASSWORD_MIN_LENGTH} caracteres`, 'new-password')}
        {passwordField('repeated', 'Confirmar Contraseña *', 'Repite la nueva contraseña', 'new-password')}
        <p className="text-sm text-secondary">{texts.network}</p>
      </div>
      <DialogFooter>
        <Button variant="neutral" text onClick={leave} disabled={busyWith !== null}>
          {!forced ? 'Cancelar' : busyWith === 'logout' ? 'Cerrando sesión...' : 'Cerrar sesión'}
        </Button>
        <Button type="submit" isLoading={busyWith === 'change'} disabled={busyWith !== null}>
          {busyWith === 'change' ? 'Cambiando contraseña...' : 'Cambiar Contraseña'}
        </Button>
      </DialogFooter>
    </form>
  );
}
