/** Asks for the password again without leaving the screen. Mounted once, beside the layout. */
import { type FormEvent, useEffect, useRef, useState } from 'react';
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
import { RELOGIN_TEXTS, type ReloginMotive, type ReloginSession } from './relogin';
import { authTokenService, useAuthStore, useVolverAEntrar, volverAEntrar } from './session';

export function VolverAEntrarDialog() {
  const email = useAuthStore((state) => state.user?.email);
  const usuario = useAuthStore((state) => state.user?.id);
  const gimnasio = useAuthStore((state) => state.currentGymContext?.gymId);
  const { abierto, descartar, cerrarTrasEntrar } = useVolverAEntrar();
  const [isEntering, setEntering] = useState(false);

  useEffect(() => cerrarTrasEntrar, [cerrarTrasEntrar]);
  if (!email || !usuario || !gimnasio) return null;

  const putOff = () => {
    if (!isEntering) descartar(authTokenService.getToken());
  };
  return (
    <Dialog open={abierto} onOpenChange={(open) => !open && putOff()}>
      <DialogContent hideClose className="max-w-md">
        <ReloginForm
          email={email}
          session={{ usuario, gimnasio }}
          isEntering={isEntering}
          onEntering={setEntering}
          onPutOff={putOff}
          onDone={cerrarTrasEntrar}
        />
      </DialogContent>
    </Dialog>
  );
}

interface ReloginFormProps {
  email: string;
  session: ReloginSession;
  isEntering: boolean;
  onEntering: (isEntering: boolean) => void;
  onPutOff: () => void;
  onDone: () => void;
}

function ReloginForm({ email, session, isEntering, onEntering, onPutOff, onDone }: ReloginFormProps) {
  const [password, setPassword] = useState('');
  const [motive, setMotive] = useState<Exclude<ReloginMotive, 'sesion-cerrada'> | null>(null);
  const field = useRef<HTMLInputElement>(null);

  // The field is disabled until the request has ended, and can only then take the focus again.
  useEffect(() => {
    if (motive && !isEntering) field.current?.select();
  }, [motive, isEntering]);

  const enter = async (event: FormEvent) => {
    event.preventDefault();
    if (!password || isEntering) return;
    onEntering(true);
    setMotive(null);
    const answer = await volverAEntrar(email, password, session).catch((error: unknown) => {
      console.error('[VolverAEntrar] no se pudo volver a entrar:', error);
      return { ok: false, motivo: 'servidor' } as const;
    });
    onEntering(false);
    if (!answer.ok && answer.motivo !== 'sesion-cerrada') return setMotive(answer.motivo);
    onDone();
    if (answer.ok) toast.success('Listo: tu sesión se renovó.');
  };

  return (
    <form noValidate onSubmit={enter} className="flex flex-col gap-4">
      <DialogHeader className="pr-0">
        <DialogTitle>Vuelve a entrar</DialogTitle>
        <DialogDescription>
          Escribe tu contraseña para renovar la sesión sin salir de esta pantalla. Lo que tengas abierto se queda como
          está.
        </DialogDescription>
      </DialogHeader>
      <p>
        Entras como <strong className="font-medium">{email}</strong>
      </p>
      <PasswordOwner email={email} />
      {motive && motive !== 'contrasena' && <Alert kind="danger">{RELOGIN_TEXTS[motive]}</Alert>}
      <Field label="Contraseña" error={motive === 'contrasena' && RELOGIN_TEXTS.contrasena}>
        <PasswordInput
          ref={field}
          autoFocus
          autoComplete="current-password"
          value={password}
          disabled={isEntering}
          onChange={(event) => {
            setPassword(event.target.value);
            if (motive === 'contrasena') setMotive(null);
          }}
        />
      </Field>
      <DialogFooter>
        <Button variant="neutral" text onClick={onPutOff} disabled={isEntering}>
          Ahora no
        </Button>
        <Button type="submit" isLoading={isEntering} disabled={!password}>
          {isEntering ? 'Entrando…' : 'Entrar'}
        </Button>
      </DialogFooter>
    </form>
  );
}
