/** What the two cards have in common with which an import begins: the template to fill in, and the file. */
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { StepBadge } from '@/common/ui/controls/stepper';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';

interface TarjetaInicialProps {
  paso: number;
  titulo: string;
  subtitulo: string;
  /**
   * Stands at the right end of the header, after the texts.
   */
  icono?: ReactNode;
  children: ReactNode;
}

/**
 * The frame of both cards. The badge always has the status "active", whatever the number, because
 * the two steps are open side by side and neither waits for the other here.
 */
export const TarjetaInicial = ({ paso, titulo, subtitulo, icono, children }: TarjetaInicialProps) => (
  <Card>
    <CardHeader className="items-center">
      <StepBadge status="active">{paso}</StepBadge>
      <div className="min-w-0 flex-1">
        <CardTitle>{titulo}</CardTitle>
        <CardDescription>{subtitulo}</CardDescription>
      </div>
      {icono}
    </CardHeader>
    <CardContent>{children}</CardContent>
  </Card>
);

/**
 * The step isn't among the props: the template is always step 1, as the file card is always step
 * 2.
 */
interface TarjetaDePlantillaProps extends Pick<TarjetaInicialProps, 'titulo' | 'subtitulo'> {
  texto: string;
  /**
   * Each line is also its React key, so no two may be the same.
   */
  contenido: readonly string[];
  /** The buttons. */
  children: ReactNode;
}

/**
 * `mt-auto` on the last block pushes the buttons to the bottom when the card has height to spare.
 */
export const TarjetaDePlantilla = ({ titulo, subtitulo, texto, contenido, children }: TarjetaDePlantillaProps) => (
  <TarjetaInicial paso={1} titulo={titulo} subtitulo={subtitulo}>
    <p className="text-secondary">{texto}</p>
    <ul className="my-4 flex flex-col gap-2">
      {contenido.map((line) => (
        <li key={line} className="flex gap-2">
          <Check aria-hidden className="mt-0.5 size-4 shrink-0 text-success" />
          {line}
        </li>
      ))}
    </ul>
    <div className="mt-auto flex flex-col gap-2">{children}</div>
  </TarjetaInicial>
);
