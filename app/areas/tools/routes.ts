import type { RouteRow } from '@/shell/routeTypes'

export const toolsRoutes = {
  'pages/webview': { screen: () => import('./screens/WebPage.vue'), noRebound: true },
  'pages/imageCropper': { screen: () => import('./screens/ImageCropper.vue'), title: '图像裁剪' },
  'pages/test': { title: '测试页' },
  'pages/video/video': {
    screen: () => import('./screens/Film.vue'),
    bar: 'transparent',
    buttons: [{ text: '保存' }],
    noRebound: true,
  },
} satisfies Record<string, RouteRow>
