update shop_order set sellers_told = true where offline and side = 'mall';
