export { OrderCard } from './orders/OrderCard';
