export { SignIn } from './sign-in-screen';
