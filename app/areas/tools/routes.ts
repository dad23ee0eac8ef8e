import { answers, maybe, number, text, word, type RouteRow } from '@/shell/rows'

export const toolsRoutes = {
  'pages/webview': {
    screen: () => import('./screens/WebPage.vue'),
    query: { url: text, type: maybe(word({ service: 1, privacy: 2 })) },
    noRebound: true,
  },
  'pages/imageCropper': {
    screen: () => import('./screens/ImageCropper.vue'),
    query: {
      img: maybe(text),
      destWidth: maybe(number),
      destHeight: maybe(number),
      rectWidth: maybe(number),
      rectHeight: maybe(number),
      fileType: maybe(text),
      /** Tells the asker which picture it was. */
      place: maybe(number),
    },
    /** The local address of the part that was cut out. */
    answers: answers<string>(),
    title: '图像裁剪',
  },
  /** Nothing stands there. */
  'pages/test': { screen: () => Promise.resolve({ default: () => [] }), title: '测试页' },
  'pages/video/video': {
    screen: () => import('./screens/Film.vue'),
    // "0" in `openShare`: this film may not be kept.
    query: { src: text, openShare: maybe(text) },
    shape: 'film',
    bar: 'transparent',
    buttons: [{ text: '保存' }],
    noRebound: true,
  },
} satisfies Record<string, RouteRow>
