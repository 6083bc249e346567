/** What is wrong with a row of an imported roster: the review says so, and the server when it refuses the row. */
export const MEMBER_IMPORT_MESSAGES = {
  NOMBRE_REQUIRED: 'El nombre es requerido',
  NOMBRE_TOO_SHORT: 'El nombre debe tener al menos 2 caracteres',
  EMAIL_INVALID: 'El formato del email no es válido',
  EMAIL_DUPLICATE_EXCEL: 'Email duplicado en el archivo',
  EMAIL_DUPLICATE_DB: 'Ya es socio de este gimnasio (dado de alta por otra vía): no se importará',
  EMAIL_DE_OTRO_SOCIO:
    'El correo es de un socio con otro nombre. Si es otra persona (un hijo, por ejemplo), quítale el correo a la fila, o ponle otro; si es la misma, quita la fila',
  EMAIL_DE_USUARIO:
    'El correo es de alguien de este gimnasio que no es socio activo (personal, o un socio dado de baja): la importación no lo vincula ni registra el periodo del Excel',
  EMAIL_DE_CUENTA_ELIMINADA:
    'El correo es de una cuenta eliminada de este gimnasio: no se puede usar. Quítale el correo a la fila, o ponle otro',
  YA_IMPORTADA: 'Ya se importó antes',
  YA_IMPORTADA_A_MEDIAS: 'se importó a medias (el socio, sin su membresía): se completará',
  YA_IMPORTADA_SE_OMITIRA: 'se omitirá',
  YA_IMPORTADA_CON_MEMBRESIA: 'ya tiene una membresía registrada: se omitirá',
  YA_IMPORTADA_RETIRADA: 'su membresía se canceló o se borró después: se omitirá (la importación no la vuelve a crear)',
  YA_IMPORTADA_DE_BAJA: 'el socio se dio de baja después: se omitirá (la importación no lo vuelve a dar de alta)',
  YA_IMPORTADA_VIVO_SIN_CUENTA:
    'sigue dado de alta, con su cuenta eliminada: se omitirá (la importación no lo modifica)',
  YA_IMPORTADA_SIN_CUENTA:
    'la cuenta del socio se eliminó después: se omitirá. Si debe volver, cámbiale el correo en el Excel —pon uno nuevo, o quítalo si tenía— y vuelve a subir la fila',
  YA_IMPORTADA_Y_VOLVIO: 'se dio de baja y ya volvió a darse de alta como socio: se omitirá',
  PERSONA_DUPLICADA_EXCEL:
    'Posible duplicado: otra fila del archivo tiene el mismo nombre y ésta no trae correo. Si es otra persona, distingue su nombre (su segundo apellido, o «JR») o agrégale su correo; si es la misma, quita una de las dos',
  NOMBRE_DE_OTRA_FILA:
    'Otra fila del archivo tiene el mismo nombre: revisa que no sea la misma persona (se darían de alta las dos)',
  PHONE_INVALID: 'El teléfono debe tener entre 10 y 15 dígitos',
  PHONE_DUPLICATE_DB: 'El teléfono ya lo tiene otro socio: revisa que no sea la misma persona',
  POSIBLE_DUPLICADO:
    'Posible duplicado: ya hay un socio con este nombre y la fila no trae correo. Si es otra persona, distingue su nombre (su segundo apellido, o «JR») o agrégale su correo; si es la misma, quita la fila',
  NOMBRE_DE_SOCIO_DE_BAJA:
    'Hubo un socio con este nombre, dado de baja: si es la misma persona, se dará de alta de nuevo, como socio nuevo; si no debe volver, quita la fila',
  TELEFONO_DE_SOCIO_DE_BAJA:
    'El teléfono lo tuvo un socio dado de baja: si es la misma persona, se dará de alta de nuevo, como socio nuevo',
  NOMBRE_DE_SOCIO_VIVO: 'Ya hay un socio con este nombre: revisa que no sea la misma persona',
  NOMBRE_DE_OTRO_SOCIO: 'Ya hay un socio con este nombre y otro correo: revisa que no sea la misma persona',
  SIN_COMPROBAR: 'No se pudo comprobar esta fila contra el gimnasio: el servidor decidirá al importarla',
  FECHA_INSCRIPCION_REQUIRED: 'La fecha de inscripción es requerida',
  FECHA_INSCRIPCION_INVALID: 'El formato de fecha debe ser YYYY-MM-DD',
  TIPO_MEMBRESIA_REQUIRED: 'El tipo de membresía es requerido',
  TIPO_MEMBRESIA_NOT_FOUND: 'El tipo de membresía no existe en el sistema',
  FECHA_VENCIMIENTO_REQUIRED: 'La fecha de vencimiento es requerida',
  FECHA_VENCIMIENTO_INVALID: 'El formato de fecha debe ser YYYY-MM-DD',
  FECHA_VENCIMIENTO_EXPIRED: 'La membresía ya está vencida (se importará como EXPIRED)',
  FECHA_VENCIMIENTO_ANTES_DE_INSCRIPCION: 'La fecha de vencimiento es anterior a la fecha de inscripción',
  FECHA_INSCRIPCION_FUTURA: 'La fecha de inscripción es futura: el socio no podrá entrar hasta ese día',
  FECHA_INSCRIPCION_ANTIGUA: 'La inscripción es de hace más de 40 años: ¿un error en la fecha? Se importará tal cual',
  FECHA_VENCIMIENTO_LEJANA: 'El vencimiento está a más de dos años: ¿un error en el año? Se importará tal cual',
  MONTO_DESCUENTO_INVALID: 'El monto de descuento debe ser un número válido mayor o igual a 0',
  MONTO_DESCUENTO_EXCEEDS_PRICE: 'El monto de descuento no puede ser mayor al precio de la membresía',
  TEXTO_DEMASIADO_LARGO: 'El texto es demasiado largo',
  METODO_PAGO_INVALID: 'El método de pago debe ser EFECTIVO, TARJETA o TRANSFERENCIA',
} as const;
