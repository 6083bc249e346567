/** The request whose code the signing dialog shows. */
import { useEffect, useState } from 'react';
import { memberDocumentsClient, type SigningRequest } from './member-documents-client';
import { esperarAltaEnServidor, type FaseDeFalla, faseDeFalla } from './signing-request';

export type SigningState =
  | { fase: 'preparando' }
  | { fase: 'listo'; solicitud: SigningRequest }
  | { fase: FaseDeFalla; mensaje: string };

const PREPARING: SigningState = { fase: 'preparando' };

/** Asks at each opening and at each `renew`. Closing stops the waiting. */
export function useSigningRequest(memberId: string, open: boolean) {
  const [state, setState] = useState<SigningState>(PREPARING);
  const [attempt, setAttempt] = useState(0);

  useEffect(() => {
    if (!open) return;
    const closing = new AbortController();
    const ask = () => memberDocumentsClient.createSigningRequest(memberId, 'DESK_QR');
    void esperarAltaEnServidor(ask, closing.signal).then((answer) => {
      if (answer?.success) setState({ fase: 'listo', solicitud: answer.data });
      else if (answer) setState({ fase: faseDeFalla(answer.error), mensaje: answer.error.message });
    });
    return () => closing.abort();
  }, [memberId, open, attempt]);

  function renew() {
    setState(PREPARING);
    setAttempt(attempt + 1);
  }
  return { state, renew };
}

/** By this computer's clock. It is read each second: a single timer would be late after the computer has slept. */
export function useCodigoVencido(venceLocal: number): boolean {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => {
      if (!(Date.now() >= venceLocal)) return;
      clearInterval(timer);
      setNow(Date.now());
    }, 1000);
    return () => clearInterval(timer);
  }, [venceLocal]);
  return now >= venceLocal;
}
