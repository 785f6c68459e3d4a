// The app's entry. The phone reads the stored data while the rest of the code loads.
import '@/store/store';
import 'expo-router/entry';
import { defineBackgroundTasks } from './background-tasks';
import { finishCutShortWipe } from './finish-wipe';

finishCutShortWipe();
defineBackgroundTasks();
