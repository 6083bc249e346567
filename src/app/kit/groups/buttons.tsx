/** Buttons, badges, statuses and alerts. */
import { Pencil, Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '@/common/ui/controls/button';
import { BUTTON_VARIANTS } from '@/common/ui/controls/button-variants';
import { IconButton } from '@/common/ui/controls/icon-button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Badge, BADGE_COLORS } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { Explained } from '@/common/ui/overlays/explained';
import { Hint } from '@/common/ui/overlays/tooltip';
import { Row, Section, type KitGroup } from '../section';

/**
 * The keys are the values the period state holds, and the labels are only what the user reads. The
 * state starts as 'month', so renaming that key here without changing the initial state would
 * leave no option pressed at first.
 */
const PERIODS = [
  { key: 'day', label: 'Hoy' },
  { key: 'month', label: 'Este mes' },
];

/**
 * The first three rows map the same BUTTON_VARIANTS list as plain, outline and text buttons, so a
 * variant added there shows up in all three with its own name as caption. That name is also the
 * React key, so it has to be unique. The fourth row is written by hand, one button per remaining
 * prop. The trash button has an icon and no text, which is why it carries an aria-label.
 */
function Buttons() {
  // One string holds the choice, so at most one option can be pressed. With 'month' stored,
  // isPressed is true for 'month' and false for 'day'; once setPeriod receives 'day', the two
  // swap.
  const [period, setPeriod] = useState('month');
  return (
    <Section title="Botones">
      <Row>
        {BUTTON_VARIANTS.map((variant) => (
          <Button key={variant} variant={variant}>
            {variant}
          </Button>
        ))}
      </Row>
      <Row>
        {BUTTON_VARIANTS.map((variant) => (
          <Button key={variant} variant={variant} outline>
            {variant}
          </Button>
        ))}
      </Row>
      <Row>
        {BUTTON_VARIANTS.map((variant) => (
          <Button key={variant} variant={variant} text>
            {variant}
          </Button>
        ))}
      </Row>
      <Row>
        <Button size="small" icon={<Plus />}>
          Pequeño
        </Button>
        <Button icon={<Plus />}>Normal</Button>
        <Button size="large" icon={<Plus />}>
          Grande
        </Button>
        <Button rounded>Redondo</Button>
        <Button isLoading>Guardando</Button>
        <Button disabledReason="Elige un plan para continuar">Apagado</Button>
        <Button variant="neutral" disabled>
          Apagado
        </Button>
        <Button linkTo="/members" variant="neutral">
          Enlace
        </Button>
        <IconButton icon={<Pencil />} label="Editar" />
        <Hint text="Borra este renglón">
          <Button variant="danger" text icon={<Trash2 />} aria-label="Borrar" />
        </Hint>
        <Explained text="Aquí se explica lo que no es un control">Con explicación</Explained>
      </Row>
      <Row>
        <ToggleGroup label="Periodo" options={PERIODS} isPressed={(key) => key === period} onPress={setPeriod} />
      </Row>
    </Section>
  );
}

/**
 * Both badge rows come from BADGE_COLORS, so a new color appears filled and outlined without an
 * edit here. The empty w-2 spans only widen the gap between neighbouring statuses. Two alerts have
 * no children and one has no kind, which shows that both are optional.
 */
const Labels = () => (
  <Section title="Etiquetas y estados" note="lo normal es un punto; solo la excepción se tiñe">
    <Row>
      {BADGE_COLORS.map((color) => (
        <Badge key={color} color={color}>
          {color}
        </Badge>
      ))}
    </Row>
    <Row>
      {BADGE_COLORS.map((color) => (
        <Badge key={color} color={color} outline>
          {color}
        </Badge>
      ))}
    </Row>
    <Row>
      <Status>Vigente</Status>
      <span className="w-2" />
      <Status tone="warning">Por vencer</Status>
      <span className="w-2" />
      <Status tone="danger">Vencido</Status>
      <Status tone="off">Inactivo</Status>
      <Status tinted>Vigente</Status>
      <Status tone="accent" tinted>
        En curso
      </Status>
    </Row>
    <Alert title="Hay una versión nueva" action={<Button size="small">Actualizar</Button>}>
      Se instala al cerrar el programa.
    </Alert>
    <Alert kind="success" title="Corte cuadrado" />
    <Alert kind="warning" title="El reloj de esta computadora va 4 minutos atrasado">
      Ajusta la hora para que los registros queden bien.
    </Alert>
    <Alert kind="danger" title="No se pudo abrir la puerta" />
  </Section>
);

/**
 * Sections holds the components themselves, not rendered elements. Buttons calls useState, so it
 * has to be rendered as a component and not called as a plain function.
 */
export const group: KitGroup = {
  title: 'Botones y etiquetas',
  sections: [Buttons, Labels],
};
