import type { English, Translated } from '../../translated'

/** The devices page and the pairing wizard. */
export const devices: Translated<English['devices']> = {
  management: {
    footerPrivacy: 'Политика конфиденциальности',
    footerTerms: 'Пользовательское соглашение',
    defaultDeviceName: 'Камера',
    snLabel: 'SN',
    modelLabel: 'Модель',
    detailTitle: 'Сведения об устройстве',
    introLabel: 'О продукте',
    productIntroDesc:
      'Умная камера для совещаний и работы в офисе: HD-съёмка, AI-функции для совещаний и управление правами на уровне устройства. Точные характеристики и возможности указаны в официальной документации производителя.',
    recordingStorage: 'Место для записей',
  },
  bindStatus: {
    unbound: 'Не привязано',
    bound: 'Привязано',
    others: 'Устройство другого пользователя',
  },
  activity: {
    inactive: 'Отключено',
    active: 'Подключено',
  },
  myDevices: 'Мои устройства',
  addDevice: 'Добавить устройство',
  cameraCategory: 'AI Camera',
  deviceCount: '{{count}} шт.',
  unbind: 'Отвязать устройство',
  empty: {
    title: 'Нет привязанных устройств',
    description:
      'Подключите AI Camera по USB и привяжите её к текущему аккаунту, чтобы пользоваться приложением',
    add: 'Добавить устройство',
  },
  dialog: {
    renameTitle: 'Переименовать устройство',
    deviceName: 'Имя устройства',
    deviceNamePlaceholder: 'например, мой MacBook',
    nameMaxLength: 'Имя не должно превышать {{count}} символов',
    nameRequired: 'Введите имя устройства',
    unbindTitle: 'Отвязать устройство?',
    unbindMessage:
      'После этого вы не сможете записывать встречи с помощью этого устройства. Чтобы снова им пользоваться, его нужно будет привязать заново.',
    unbindConfirm: 'Отвязать',
  },
  toast: {
    renameFailed: 'Не удалось переименовать устройство. Повторите попытку позже.',
    unbindFailed: 'Не удалось отвязать устройство',
    unbindRecording: 'Устройство сейчас ведёт запись. Завершите её, а затем отвяжите устройство.',
  },
  wizard: {
    stepSearch: 'Поиск устройства',
    stepSelect: 'Выбор устройства',
    stepPair: 'Привязка',
    stepDone: 'Готово',
    searchingTitle: 'Поиск устройств...',
    searchingHint: 'Ищем AI Camera, подключённую по USB. Убедитесь, что устройство подключено',
    searchingStatus: 'Идёт поиск...',
    notFoundTitle: 'Устройство не найдено',
    notFoundHint: 'Не удалось обнаружить AI Camera, подключённую по USB. Что можно сделать:',
    notFoundTip1: '1. Убедитесь, что AI Camera подключена к компьютеру по USB',
    notFoundTip2: '2. Попробуйте другой USB-порт',
    notFoundTip3: '3. Проверьте, исправен ли USB-кабель',
    research: 'Искать снова',
    foundTitle: 'Найдены устройства',
    foundHint: 'Эти устройства подключены по USB. Выберите то, которое нужно привязать к вашему аккаунту',
    bind: 'Привязать',
    boundToOthers: 'Привязано к другому аккаунту',
    previous: 'Назад',
    pairingTitle: 'Привязка устройства...',
    pairingHint:
      'Сопряжение с {{model}} (SN: {{sn}}). После завершения устройство будет привязано к текущему аккаунту',
    pairingStatus: 'Устанавливается защищённое соединение...',
    pairFailedTitle: 'Не удалось привязать',
    pairFailedHint:
      'Устройство не привязано к вашему аккаунту. Возможно, прервалось соединение или недоступен сервер',
    pairSuccessTitle: 'Устройство привязано',
    pairSuccessHint: 'Теперь оно связано с вашим аккаунтом и показано в списке устройств',
    closeNow: 'Закрыть сейчас',
    autoCloseIn: 'Автозакрытие через {{count}} с',
  },
}
