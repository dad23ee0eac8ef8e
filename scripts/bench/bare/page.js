// The first view of the mall home, by hand and without an app around it: the same goods, asked for as
// early, in the same pictures.
const { userId, token } = JSON.parse(localStorage.state).userInfo
const headers = { ...JSON.parse(localStorage.signature), token, payUserSource: '1' }
const fields = { shopUserId: userId, limit: 10, offset: 1, productType: 1 }
const ask = (name, query) =>
  fetch(`/api/shoppingMall/${name}?${new URLSearchParams(query)}`, { headers }).then((reply) =>
    reply.json(),
  )
const head = ask('doGetShopTop', { shopUserId: userId })
const goods = ask('doGetProductList', fields)
Promise.all([head, goods]).then(([{ data: shop }, { data }]) => {
  document.querySelector('header b').textContent = shop.shopName
  const card = ({ mainImage, content, price }, n) => {
    const article = document.createElement('article')
    article.innerHTML =
      '<img><p></p><b></b><div><span>编辑</span><span>分享</span><span>更多</span></div>'
    const [image, text, sum] = article.children
    image.loading = n < 4 ? 'eager' : 'lazy'
    image.src = `${mainImage}?x-oss-process=image/resize,s_360`
    text.textContent = content
    sum.textContent = `￥${price}`
    return article
  }
  document.querySelector('main').append(...data.list.map(card))
})
