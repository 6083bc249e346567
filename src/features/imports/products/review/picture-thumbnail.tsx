/** The picture behind a link of the file, as the site gives it. */
import { Image, ImageOff } from 'lucide-react';
import { useState } from 'react';
import { apuntaALaRedLocal } from '@/common/rules/net/reserved-hosts';
import { mergeClassNames } from '@/common/ui/class-names';

interface MiniaturaDeImagenProps {
  link: string | null;
  tamano?: 'chica' | 'grande';
}

export function MiniaturaDeImagen({ link, tamano = 'chica' }: MiniaturaDeImagenProps) {
  const [failedLink, setFailedLink] = useState<string | null>(null);
  const frame = mergeClassNames(
    'flex shrink-0 items-center justify-center overflow-hidden rounded-control',
    tamano === 'chica' ? 'size-10 [&_svg]:size-4' : 'size-32 [&_svg]:size-8',
  );
  if (link && (link === failedLink || !URL.canParse(link)))
    return (
      <span
        role="img"
        aria-label="La imagen no carga"
        title="No se pudo mostrar: revisa que sea el link de la imagen, no el de la página"
        className={mergeClassNames(frame, 'bg-warning-soft text-warning')}
      >
        <ImageOff aria-hidden />
      </span>
    );
  // A file from elsewhere must not make this computer ask anything of the gym's own network.
  if (!link || apuntaALaRedLocal(link))
    return (
      <span role="img" aria-label="Sin imagen" className={mergeClassNames(frame, 'bg-recessed text-secondary')}>
        <Image aria-hidden />
      </span>
    );
  return (
    <img
      // The browser would show the picture of the link before until this one has loaded.
      key={link}
      src={link}
      alt=""
      loading="lazy"
      referrerPolicy="no-referrer"
      onError={() => setFailedLink(link)}
      className={mergeClassNames(frame, 'border border-line object-cover')}
    />
  );
}
