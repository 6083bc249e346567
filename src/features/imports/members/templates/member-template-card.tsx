/** The first step of the member import: the template to fill in, and the list that helps to find the names of the plans. */
import { Check, Download, FileSpreadsheet } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import { StepBadge } from '@/common/ui/controls/stepper';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { downloadMembershipReference, downloadMemberTemplate, type ReferencePlan } from './member-template';

const FEATURES = ['Columnas pre-configuradas', 'Instrucciones en cada campo', 'Ejemplos de datos válidos'];

export const MemberTemplateCard = ({ memberships }: { memberships: readonly ReferencePlan[] }) => (
  <Card>
    <CardHeader className="items-center">
      <StepBadge status="active">1</StepBadge>
      <div className="min-w-0 flex-1">
        <CardTitle>Descargar Plantilla</CardTitle>
        <CardDescription>Obtén el formato correcto para la importación</CardDescription>
      </div>
    </CardHeader>
    <CardContent className="gap-4">
      <p className="text-secondary">
        La plantilla incluye todas las columnas necesarias con instrucciones detalladas para llenar correctamente los
        datos de tus socios.
      </p>
      <ul className="flex flex-col gap-2">
        {FEATURES.map((feature) => (
          <li key={feature} className="flex items-center gap-2">
            <Check aria-hidden className="size-4 text-success" />
            {feature}
          </li>
        ))}
      </ul>
      <div className="mt-auto flex flex-col gap-2">
        <Button icon={<Download aria-hidden />} onClick={() => void downloadMemberTemplate()}>
          Descargar Plantilla
        </Button>
        <Button
          variant="neutral"
          text
          icon={<FileSpreadsheet aria-hidden />}
          onClick={() => void downloadMembershipReference(memberships)}
        >
          Descargar referencia de membresías
        </Button>
      </div>
    </CardContent>
  </Card>
);
