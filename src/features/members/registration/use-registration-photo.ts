/** The photo of somebody who is being registered: it goes up while the rest is still being asked. */
import { useEffect, useRef, useState } from 'react';
import {
  esperarSubidaDeFoto,
  type EstadoDeSubida,
  iniciarSubidaDeFoto,
  reintentarSubidaFallida,
  subirFotoDelSocio,
  type SubidaDeFoto,
} from '@/features/members/photo/public/member-photo-upload';

export type RegistrationPhoto = ReturnType<typeof useRegistrationPhoto>;

export function useRegistrationPhoto() {
  const [photo, setPhoto] = useState<Blob | null>(null);
  const [upload, setUpload] = useState<EstadoDeSubida | null>(null);
  const current = useRef<SubidaDeFoto | null>(null);

  const start = (picture: Blob): SubidaDeFoto => {
    const handle = iniciarSubidaDeFoto(picture, subirFotoDelSocio, (state) => {
      if (current.current === handle) setUpload(state);
    });
    current.current = handle;
    setUpload({ fase: 'subiendo' });
    return handle;
  };
  const abandon = () => {
    const handle = current.current;
    current.current = null;
    handle?.abortar();
  };
  useEffect(() => abandon, []);

  return {
    photo,
    upload,
    choose(picture: Blob) {
      abandon();
      setPhoto(picture);
      start(picture);
    },
    drop() {
      abandon();
      setPhoto(null);
      setUpload(null);
    },
    /** Waits a little for the photo's key; without it `aviso` says that the member is saved without photo. */
    settle: () => esperarSubidaDeFoto(reintentarSubidaFallida(current.current, photo, start)),
  };
}
