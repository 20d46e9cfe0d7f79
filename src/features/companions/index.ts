export { OrderCard } from './orders/OrderCard';
export { orderOf } from './orders/order';
